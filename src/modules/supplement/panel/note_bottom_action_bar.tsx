/*
 * Shows the bar below a note with four entries: supplements, a question, flashcards and the review
 * plan. Two of them open a menu, which is built at the tap and so shows what is unsaved at that
 * moment. Each entry hands its work as a promise to a guard that ignores further taps until the
 * promise ends. Ideas, photos and questions report what was stored through one delayed call of
 * onAdded.
 */
import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import AssignmentOutlined from '@mui/icons-material/AssignmentOutlined';
import AutoAwesome from '@mui/icons-material/AutoAwesome';
import DocumentScanner from '@mui/icons-material/DocumentScanner';
import EditOutlined from '@mui/icons-material/EditOutlined';
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import NoteAltOutlined from '@mui/icons-material/NoteAltOutlined';
import PhotoCameraOutlined from '@mui/icons-material/PhotoCameraOutlined';
import PhotoLibraryOutlined from '@mui/icons-material/PhotoLibraryOutlined';
import SaveOutlined from '@mui/icons-material/SaveOutlined';
import StyleOutlined from '@mui/icons-material/StyleOutlined';
import type SvgIcon from '@mui/material/SvgIcon';
import { useState } from 'react';
import { firstTap } from '@/base/first_tap';
import { navigator } from '@/core/navigator';
import { FlashcardFlow } from '@/modules/flashcard/create/flashcard_flow';
import { countUnsavedCards } from '@/modules/flashcard/create/unsaved_cards';
import { type MenuSection, runFromMenu, unsavedSection } from '@/widgets/bar_menu';
import { openIdeaInput } from '../ideas/idea_input';
import { handleImageCapture, unsavedSupplements } from '../photos/photo_supplements';
import { askAboutNote } from '../questions/ask_about_note';
import styles from './note_bottom_action_bar.module.css';

/** By then the sheet has moved out and the new supplement is in the list. */
const settlingTime = 300;

interface NoteBottomActionBarProps {
  noteId: number;
  /** Hears of each supplement that the student added here. */
  onAdded: () => void;
}

/** Adds to a note: ideas, photographed material, questions and flashcards. */
export function NoteBottomActionBar({ noteId, onAdded }: NoteBottomActionBarProps) {
  // Each call sets a timer of its own, so two supplements that are added in quick succession are
  // announced twice.
  const announce = () => void setTimeout(onAdded, settlingTime);
  // For work whose promise tells whether something was added: a falsy result, as after leaving
  // without saving, announces nothing.
  const add = async (adding: Promise<unknown>) => {
    if (await adding) announce();
  };
  // Answers with the result of the page rather than its handle, so the entry stays busy until that
  // page has ended.
  const planReviews = () => navigator.toNamed('/note_review_plan', { arguments: { noteId } }).result;
  return (
    <nav className={styles.bar} aria-label="补充笔记">
      <Entry
        Icon={NoteAltOutlined}
        label="补充笔记"
        onTap={() => runFromMenu('补充笔记', supplementMenu(noteId, add, announce))}
      />
      <Entry Icon={AutoAwesome} label="追问" onTap={() => askAboutNote({ noteId, onStored: announce })} />
      <Entry Icon={StyleOutlined} label="Anki题卡" onTap={() => runFromMenu('Anki题卡', flashcardMenu(noteId))} />
      <Entry Icon={ArticleOutlined} label="复习计划" onTap={planReviews} />
    </nav>
  );
}

/**
 * Takes two ways to report an addition, because the flows differ. add waits for the result of the
 * idea input, while onSaved is handed into the photo flows, which call it themselves when
 * something is stored.
 */
function supplementMenu(
  noteId: number,
  add: (adding: Promise<unknown>) => Promise<void>,
  onSaved: () => void,
): MenuSection[] {
  return [
    {
      title: '想法',
      items: [
        { Icon: EditOutlined, title: '添加想法', text: '手动记录笔记内容', run: () => add(openIdeaInput({ noteId })) },
      ],
    },
    {
      title: '拍一拍',
      items: [
        {
          Icon: DocumentScanner,
          title: '拍照补充内容',
          text: '拍一拍内容 AI帮你分析与整理',
          // Not wrapped in add: this promise ends while the student is still busy with the photo,
          // before anything is stored, so its result can't tell of an addition.
          run: () => handleImageCapture('camera', noteId, 'organize', onSaved),
        },
      ],
    },
    {
      title: '从相册中选择',
      items: [
        {
          Icon: AssignmentOutlined,
          title: '选图片补充内容',
          text: '选择内容图片 AI帮你分析与整理',
          // The same flow as with the camera; just the source of the picture differs.
          run: () => handleImageCapture('gallery', noteId, 'organize', onSaved),
        },
      ],
    },
    unsavedSection(unsavedSupplements(noteId, onSaved)),
  ];
}

/**
 * Called at each tap on the entry, so the count of unsaved cards is fresh whenever the menu opens.
 */
function flashcardMenu(noteId: number): MenuSection[] {
  const count = countUnsavedCards(noteId);
  // Put into the menu only for a count above 0. With 3 unsaved cards it reads "3 张题卡还没有保存"; with
  // none the section begins with 查看全部.
  const unsaved = {
    Icon: SaveOutlined,
    title: '未保存的题卡',
    text: `${count} 张题卡还没有保存`,
    run: () => FlashcardFlow.viewUnsavedCards(noteId),
  };
  return [
    {
      title: '已生成题卡',
      items: [
        ...(count > 0 ? [unsaved] : []),
        {
          Icon: StyleOutlined,
          title: '查看全部',
          text: '浏览已生成的题卡',
          run: () => FlashcardFlow.viewCards(noteId),
        },
        {
          Icon: FormatListBulleted,
          title: '查看错题',
          text: '仅查看错误题卡',
          run: () => FlashcardFlow.viewMistakeCards(noteId),
        },
      ],
    },
    {
      title: '生成题卡',
      items: [
        {
          Icon: AutoAwesome,
          title: '自动生成',
          text: 'AI解析笔记内容生成题卡',
          run: () => FlashcardFlow.start(noteId),
        },
        {
          Icon: PhotoCameraOutlined,
          title: '拍照生成题卡',
          text: '通过拍摄或扫描内容生成题卡',
          // The cards have a photo flow of their own, separate from the one that organises
          // supplements, though the two share a method name.
          run: () => FlashcardFlow.handleImageCapture('camera', noteId),
        },
        {
          Icon: PhotoLibraryOutlined,
          title: '上传图片生成题卡',
          text: '从相册选择图片生成题卡',
          run: () => FlashcardFlow.handleImageCapture('gallery', noteId),
        },
      ],
    },
    unsavedSection(FlashcardFlow.unsavedAnswers(noteId)),
  ];
}

interface EntryProps {
  Icon: typeof SvgIcon;
  label: string;
  /**
   * Must return a promise that lasts as long as the work. One that ended early would let a second
   * tap start the same work again.
   */
  onTap: () => Promise<unknown>;
}

/** Takes no further tap until all that the last one began has ended. */
function Entry({ Icon, label, onTap }: EntryProps) {
  // React calls firstTap itself and keeps the function it returns, so one guard lasts through all
  // renders of this entry. Written as firstTap(), that returned function would be taken for the
  // initialiser and be called. Each entry has its own guard, so a busy one doesn't block the
  // others.
  const [tap] = useState(firstTap);
  return (
    <button type="button" className={styles.entry} onClick={() => void tap(onTap)}>
      <Icon />
      {label}
    </button>
  );
}
