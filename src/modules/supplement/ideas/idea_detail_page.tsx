/*
 * Shows one idea, either to be read or to be written. The controller decides which: while it holds
 * a draft, the editor stands on the page; otherwise a loaded idea is shown read-only, and with
 * neither the page tells of loading, failure or absence. Taps go to the controller, and its
 * changed fields then choose the next view. The draft ties the text in the editor to the save
 * button and the notices below the bar.
 */
import Check from '@mui/icons-material/Check';
import DeleteOutlineOutlined from '@mui/icons-material/DeleteOutlineOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import ErrorOutlineOutlined from '@mui/icons-material/ErrorOutlineOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { cutText } from '@/base/text';
import { TimeUtils } from '@/base/time_texts';
import type { Draft } from '@/core/drafts';
import type { InspirationModel } from '@/models/inspiration_model';
import { richTextToReadableText } from '@/models/rich_text';
import { endWord } from '@/platform/composed_word';
import { AppPage } from '@/widgets/app_page';
import { runFromMenu } from '@/widgets/bar_menu';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { DraftNotice, Notice, UnsavedNotice } from '@/widgets/draft_notice';
import { EmptyState } from '@/widgets/empty_state';
import { Failure } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { savedByKey } from '@/widgets/navigation/use_save_key';
import type { DraftedDocument, QuillNoteEditor } from '@/widgets/rich_text/quill_note_editor';
import { RichTextField } from '@/widgets/rich_text/rich_text_field';
import { useNoteEditor } from '@/widgets/rich_text/use_note_editor';
import { MarkedPassage } from '../marked_passage';
import { documentDraft, IdeaDetailController } from './idea_detail_controller';
import styles from './idea_detail_page.module.css';
import { IdeaToolbar } from './idea_toolbar';

export const IdeaDetailPage = observer(() => {
  const controller = useService(IdeaDetailController);
  const page = usePage();
  const { currentInspiration: idea, isLoading, hasFailed, draft } = controller;
  // The draft is asked for first, because the stored idea can be loaded while it is being changed
  // and would otherwise be shown for reading. The key makes React mount a fresh editor when
  // another draft is taken up; without it the old Quill instance would go on with the wrong draft.
  if (draft) return <IdeaEditor key={draft.name} controller={controller} draft={draft} />;
  if (idea) return <IdeaReader controller={controller} idea={idea} />;
  // The order matters: a failed load leaves no idea either, so failure has to be asked about
  // before the idea is called missing.
  return (
    <AppPage title="想法详情">
      {isLoading ? (
        <LoadingState />
      ) : hasFailed ? (
        <Failure text="加载想法数据失败" onRetry={controller.loadInspiration} />
      ) : (
        <EmptyState
          icon={<ErrorOutlineOutlined />}
          title="未找到想法"
          action={<Button onClick={() => page.close()}>返回</Button>}
        />
      )}
    </AppPage>
  );
});

/**
 * Not an observer: a changed idea reaches it as a new prop from the page, which is one. The
 * controller's methods are handed over as bare functions here, so they must work without being
 * called on the controller.
 */
function IdeaReader({ controller, idea }: { controller: IdeaDetailController; idea: InspirationModel }) {
  return (
    <AppPage
      title="想法详情"
      actions={
        <Actions>
          <IconButton color="inherit" aria-label="删除想法" title="删除想法" onClick={controller.deleteInspiration}>
            <DeleteOutlineOutlined />
          </IconButton>
          <IconButton color="inherit" aria-label="编辑" title="编辑" onClick={controller.toggleEditing}>
            <EditOutlined />
          </IconButton>
        </Actions>
      }
      below={<UnsavedNotice draft={documentDraft(idea)} onEdit={controller.toggleEditing} />}
    >
      <IdeaColumn controller={controller}>
        <RichTextField content={idea.content} isReadOnly />
      </IdeaColumn>
    </AppPage>
  );
}

interface IdeaEditorProps {
  controller: IdeaDetailController;
  draft: Draft<DraftedDocument>;
}

const IdeaEditor = observer(({ controller, draft }: IdeaEditorProps) => {
  // The editor is missing until Quill is set up, so the save button, the toolbar and the draft's
  // notice wait for it. The field starts from the draft's initial document; a later change of
  // version has to go through the editor.
  const { editor, field, content } = useNoteEditor(draft);
  return (
    <AppPage
      contentRef={content}
      title={controller.isNew ? '新建想法' : '想法详情'}
      actions={
        editor && (
          <Actions>
            <SaveButton editor={editor} onSave={() => void controller.saveInspiration(editor)} />
          </Actions>
        )
      }
      below={
        controller.otherDrafts.length > 0 ? (
          <OtherIdeas controller={controller} />
        ) : (
          editor && <DraftNotice draft={draft} onSwitch={(version) => editor.show(version)} />
        )
      }
      footer={editor && <IdeaToolbar editor={editor} />}
    >
      <IdeaColumn controller={controller}>
        <RichTextField
          ref={field}
          content={draft.initial.document}
          placeholder="请输入想法内容..."
          className={styles.field}
        />
      </IdeaColumn>
    </AppPage>
  );
});

/** Leads to ideas about other parts of the note, which were not saved. */
function OtherIdeas({ controller: { otherDrafts, takeUp } }: { controller: IdeaDetailController }) {
  // Rendered for a list that isn't empty, which is what makes `first!` hold. A single draft is
  // taken up straight from the notice; with two or more the notice gives their number and opens a
  // menu.
  const [first, ...others] = otherDrafts;
  if (others.length === 0) {
    const text = `关于“${shortened(first!.selected.text)}”的想法尚未保存`;
    return <Notice text={text} action="恢复" onTap={() => takeUp(first!)} />;
  }
  // Each entry is told apart by its passage and the beginning of what was written. The trim takes
  // off the line break that ends a Quill document.
  const items = otherDrafts.map((draft) => ({
    Icon: LightbulbOutlined,
    title: `关于“${shortened(draft.selected.text)}”`,
    text: cutText(richTextToReadableText(draft.initial.document).trim(), 40, '...'),
    run: async () => takeUp(draft),
  }));
  const show = () => void runFromMenu('未保存的想法', [{ items }]);
  return <Notice text={`另有 ${items.length} 个想法尚未保存`} action="查看" onTap={show} />;
}

const shortened = (passage: string) => cutText(passage, 12, '...');

/** Reading and writing have their buttons in the same place. */
function Actions({ children }: { children: ReactNode }) {
  // The guard listens in the capture phase, so it gets a tap before the button does. A tap on 编辑
  // puts 保存 under the same finger, where the second half of a double tap would land.
  return (
    <div className={styles.actions} onClickCapture={useDoubleTapGuard(null)}>
      {children}
    </div>
  );
}

const SaveButton = observer(({ editor, onSave }: { editor: QuillNoteEditor; onSave: () => void }) => (
  <IconButton
    color="primary"
    aria-label="保存"
    title="保存"
    {...savedByKey}
    disabled={editor.draft.isSaving}
    onMouseDown={(event) => {
      // Pressing a button would move the focus out of the text, and with it the cursor.
      event.preventDefault();
      // As the focus stays, no blur ends a word that an input method is still composing. It is
      // ended here, before the click that saves.
      endWord();
    }}
    onClick={onSave}
  >
    <Check />
  </IconButton>
));

/** What stands around the text of an idea, whether it is read or written. */
const IdeaColumn = observer(({ controller, children }: { controller: IdeaDetailController; children: ReactNode }) => {
  // Read from the controller and not passed in, so that the times follow a save. A new idea has no
  // stored record yet, so both times are left out.
  const { currentInspiration: idea, annotatedText } = controller;
  return (
    <div className={styles.column}>
      {annotatedText && <MarkedPassage text={annotatedText} />}
      <h2 className={styles.title}>
        <LightbulbOutlined />
        想法内容
        {idea && <small>更新于: {TimeUtils.formatDateTime(idea.updateTime)}</small>}
      </h2>
      {children}
      {idea && <p className={styles.created}>创建于: {TimeUtils.formatDateTime(idea.createTime)}</p>}
    </div>
  );
});
