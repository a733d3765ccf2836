/*
 * Builds the menus that start a note from a photo. Two fixed sections pair a source, camera or
 * gallery, with a purpose, solve or organize, and an entry does nothing but hand that pair to
 * captureNote. The exported functions differ only in the sections they pass to openMenu.
 */
import CameraEnhanceOutlined from '@mui/icons-material/CameraEnhanceOutlined';
import ContentPasteOutlined from '@mui/icons-material/ContentPasteOutlined';
import DocumentScannerOutlined from '@mui/icons-material/DocumentScannerOutlined';
import QuizOutlined from '@mui/icons-material/QuizOutlined';
import { type MenuSection, runFromMenu, unsavedSection } from '@/widgets/bar_menu';
import { captureNote, unsavedPhotoNotes } from '../create/new_notes';

const solving: MenuSection = {
  title: '生成解题笔记',
  items: [
    {
      Icon: CameraEnhanceOutlined,
      title: '拍照解题',
      text: '拍一拍题目 AI帮你分析与解题',
      run: () => captureNote('camera', 'solve'),
    },
    {
      Icon: QuizOutlined,
      title: '从相册选择',
      text: '选择图片，AI帮你分析与解题',
      run: () => captureNote('gallery', 'solve'),
    },
  ],
};
const organizing: MenuSection = {
  title: '生成内容笔记',
  items: [
    {
      Icon: DocumentScannerOutlined,
      title: '拍照整理内容',
      text: '拍一拍 AI帮你整理成笔记',
      run: () => captureNote('camera', 'organize'),
    },
    {
      Icon: ContentPasteOutlined,
      title: '从相册选择',
      text: '选择图片 AI帮你整理成笔记',
      run: () => captureNote('gallery', 'organize'),
    },
  ],
};

/** Asks what a photo is for and where it comes from. */
export const showPhotoMenu = () => openMenu(solving, organizing);

/** The same for a student who wants help with a question. */
export const showSolvingMenu = () => openMenu(solving);

/**
 * The unsaved photo notes are asked for at each opening, so the last section, unlike the fixed
 * ones, follows what is waiting at that moment.
 */
const openMenu = (...sections: MenuSection[]) =>
  runFromMenu('拍一拍', [...sections, unsavedSection(unsavedPhotoNotes())]);
