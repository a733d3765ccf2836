/*
 * Lays out the page of one note and decides which face it shows: outline, failure with a retry,
 * reading, content alone, or editors. The binding makes a controller for the opened page, and the
 * view hands it down to small parts. Those that follow its state are observers and render by
 * themselves when it changes. Taps go back to the controller, whose methods are bound and can be
 * passed on as they are. Nothing about the note is kept here.
 */
import Check from '@mui/icons-material/Check';
import Close from '@mui/icons-material/Close';
import CloudOff from '@mui/icons-material/CloudOff';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Fullscreen from '@mui/icons-material/Fullscreen';
import FullscreenExit from '@mui/icons-material/FullscreenExit';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { navigator, type PageDefinition, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteFormat, type NoteModel } from '@/models/note_model';
import { FocusAssistantMenu } from '@/modules/focus/focus_assistant_menu';
import { NoteBottomActionBar } from '@/modules/supplement/panel/note_bottom_action_bar';
import { NoteSupplementSystem } from '@/modules/supplement/panel/note_supplement_system';
import { AppPage } from '@/widgets/app_page';
import { DraftNotice, UnsavedNotice } from '@/widgets/draft_notice';
import { EmptyState } from '@/widgets/empty_state';
import { NoteImageGalleryWidget } from '@/widgets/gallery/note_image_gallery_widget';
import { useService } from '@/widgets/navigation/page_context';
import { savedByKey } from '@/widgets/navigation/use_save_key';
import { NoteMoreMenu } from '../library/note_more_menu';
import { NoteController } from '../shared/note_controller';
import { EditableNoteContentWidget } from './editable_note_content_widget';
import { EditableNoteKeywordsWidget } from './editable_note_keywords_widget';
import { EditableNoteSummaryWidget } from './editable_note_summary_widget';
import { EditableNoteTagsWidget } from './editable_note_tags_widget';
import { EditableNoteTitleWidget } from './editable_note_title_widget';
import { EditableRichTextWidget } from './editable_rich_text_widget';
import { NoteDetailContentWidget } from './note_detail_content_widget';
import { NoteDetailController } from './note_detail_controller';
import {
  NoteDetailKeywordsWidget,
  NoteDetailSummaryWidget,
  NoteDetailTagsWidget,
  NoteDetailTitleWidget,
} from './note_detail_sections';
import { NewNoteSkeleton, NoteDetailSkeleton } from './note_detail_skeleton';
import styles from './note_detail_view.module.css';

interface PartProps {
  controller: NoteDetailController;
}

/**
 * Reads no observable itself, so typing in an editor does not render the whole frame again. A part
 * that reads the controller's state has to be an observer, or be rendered by one with what it
 * needs.
 */
function NoteDetailView() {
  const controller = useService(NoteDetailController);
  return (
    <AppPage
      className={styles.page}
      title={<Title controller={controller} />}
      actions={
        <>
          <FocusAssistantMenu />
          <Actions controller={controller} />
        </>
      }
      below={
        <>
          <EditingModeIndicator controller={controller} />
          <UnsavedTexts controller={controller} />
        </>
      }
      footer={<SupplementBar controller={controller} />}
    >
      <NoteBody controller={controller} />
    </AppPage>
  );
}

const Title = observer(({ controller }: PartProps) => (controller.isEditing ? '编辑' : '详情'));

/**
 * In reading mode the attribute is left out entirely. React would write a false one as the text
 * "false", and a style that asks whether the attribute is present would still match.
 */
const EditingModeIndicator = observer(({ controller }: PartProps) => (
  <div className={styles.indicator} data-editing={controller.isEditing || undefined} />
));

const UnsavedTexts = observer(({ controller }: PartProps) => {
  const { note, isEditing, draft, draftNames, show, toggleEditingMode } = controller;
  // In edit mode the notice is about the draft in the editors, and switching puts another version
  // into them.
  if (isEditing) return draft && <DraftNotice draft={draft} onSwitch={show} />;
  // Gets the common beginning of the names, for note 7 "note/7/edit/", which covers the draft of
  // the fields as well as that of the rich text.
  return note && <UnsavedNotice draft={draftNames} onEdit={toggleEditingMode} />;
});

const Actions = observer(({ controller }: PartProps) => {
  const { note, isEditing, isContentMaximized } = controller;
  if (!note) return null;
  if (isEditing) {
    // The two keys make React build the row anew on a change of mode. Otherwise it would reuse the
    // buttons in place, and focus on 保存 would pass to the full-screen button. Here the toggle
    // saves, and the editors stay if that fails.
    return (
      <div key="editing" className={styles.actions}>
        <Action label="保存" {...savedByKey} color="primary" onClick={controller.toggleEditingMode}>
          <Check />
        </Action>
        <Action label="取消编辑" onClick={controller.cancelEditing}>
          <Close />
        </Action>
      </div>
    );
  }
  return (
    <div key="reading" className={styles.actions}>
      <Action label={isContentMaximized ? '退出全屏' : '全屏显示内容'} onClick={controller.toggleContentMaximized}>
        {isContentMaximized ? <FullscreenExit /> : <Fullscreen />}
      </Action>
      <Action label="编辑笔记" onClick={controller.toggleEditingMode}>
        <EditOutlined />
      </Action>
      <NoteMoreMenu note={note} isDetailView />
    </div>
  );
});

/**
 * Hidden during editing. Once something is added, the page scrolls to the end of the content,
 * where the supplements begin; with the content maximized that marker is not there and the call
 * does nothing.
 */
const SupplementBar = observer(({ controller: { note, isEditing, scrollToContentBottom } }: PartProps) =>
  note && !isEditing ? <NoteBottomActionBar noteId={note.id!} onAdded={scrollToContentBottom} /> : null,
);

interface ActionProps {
  label: string;
  'aria-keyshortcuts'?: string;
  color?: 'primary';
  onClick: () => void;
  children: ReactNode;
}

/**
 * The buttons show just an icon, so the label serves as both accessible name and tooltip. The
 * rest, the click handler and the key shortcut, passes through to the button.
 */
function Action({ label, color, children, ...button }: ActionProps) {
  return (
    <IconButton color={color ?? 'inherit'} aria-label={label} title={label} {...button}>
      {children}
    </IconButton>
  );
}

const NoteBody = observer(({ controller }: PartProps) => {
  const { note, isEditing, isContentMaximized, isGeneratingMetadata, isLoading } = controller;
  // Reached when reading threw: loadNote then clears isLoading while there is still no note. A
  // note that is not found closes the page with isLoading still set, so no retry flashes up.
  // Tapping retry sets isLoading again and brings back the outline.
  if (!note && !isLoading) {
    const retry = <Button onClick={controller.loadNote}>重试</Button>;
    return (
      <EmptyState icon={<CloudOff />} title="笔记没有读取成功" text="笔记仍保存在本机上，请再试一次。" action={retry} />
    );
  }
  // Editing comes before maximizing. The maximized flag is left as it is, so a note edited from
  // there is maximized again afterwards.
  if (note && isEditing) return <Editors controller={controller} format={note.format} />;
  if (note && isContentMaximized) return <MaximizedContent controller={controller} note={note} />;
  if (!note) {
    return (
      <div className={styles.sections}>
        <NoteDetailSkeleton />
      </div>
    );
  }
  return <Sections controller={controller} note={note} isNew={isGeneratingMetadata} />;
});

interface NotePartProps extends PartProps {
  note: NoteModel;
}

const imagesOf = (note: NoteModel) => note.directAttachments.filter((attachment) => attachment.isImage);

const searchKeyword = (keyword: string) => navigator.toNamed('/note/search', { arguments: { searchKeyword: keyword } });

/** The text of a new note is there at once, while the model still thinks about the rest. */
function Sections({ controller, note, isNew }: NotePartProps & { isNew: boolean }) {
  // Not an observer, but isLongText depends on the note alone, and NoteBody renders this again
  // with each new note. The empty div must stay between content and supplements, because the
  // controller scrolls to it.
  return (
    <div className={styles.sections}>
      {isNew ? (
        <NewNoteSkeleton hasSummary={controller.isLongText} />
      ) : (
        <>
          <NoteDetailTitleWidget note={note} />
          <NoteDetailTagsWidget tags={note.tags} />
          <NoteDetailKeywordsWidget keywords={note.keywords} onKeywordTap={searchKeyword} />
        </>
      )}
      <NoteImageGalleryWidget attachments={imagesOf(note)} margin="0" />
      {!isNew && <NoteDetailSummaryWidget summary={note.summary} />}
      <div className={styles.content}>
        <NoteDetailContentWidget controller={controller} />
      </div>
      <div ref={controller.contentEnd} />
      <NoteSupplementSystem noteId={note.id!} />
    </div>
  );
}

function MaximizedContent({ controller, note }: NotePartProps) {
  return (
    <>
      <NoteImageGalleryWidget attachments={imagesOf(note)} isInset />
      <NoteDetailContentWidget controller={controller} />
    </>
  );
}

/**
 * The stored format picks the editor for the content. Both candidates are fixed components, so a
 * new render keeps the mounted editor and its cursor.
 */
function Editors({ controller, format }: PartProps & { format: NoteFormat }) {
  const Content = format === NoteFormat.richText ? EditableRichTextWidget : EditableNoteContentWidget;
  return (
    <div className={styles.sections}>
      <EditableNoteTitleWidget controller={controller} />
      <EditableNoteTagsWidget controller={controller} />
      <EditableNoteKeywordsWidget controller={controller} />
      <EditableNoteSummaryWidget controller={controller} />
      <Content controller={controller} />
    </div>
  );
}

export const page: PageDefinition<PageOf<'/note'>> = {
  view: NoteDetailView,
  // Runs for an opened page, whose handle carries the arguments and tells the controller whether
  // the page is still open. Two open notes thus have separate controllers. The shared
  // NoteController must be registered before.
  binding: (handle) => {
    registry.put(NoteDetailController, new NoteDetailController(registry.find(NoteController), handle));
  },
};
