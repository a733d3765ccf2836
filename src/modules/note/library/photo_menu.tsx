import CameraEnhanceOutlined from '@mui/icons-material/CameraEnhanceOutlined';
import ContentPasteOutlined from '@mui/icons-material/ContentPasteOutlined';
import DocumentScannerOutlined from '@mui/icons-material/DocumentScannerOutlined';
import QuizOutlined from '@mui/icons-material/QuizOutlined';
import type { ComponentType } from 'react';
import { navigator } from '@/core/navigator';
import { CardStack, ListCard, ListItem } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';
import { captureNote } from '../create/new_notes';

interface Action {
  readonly Icon: ComponentType;
  readonly title: string;
  readonly text: string;
  readonly start: () => void;
}

interface Card {
  readonly title: string;
  readonly actions: readonly Action[];
}

const solvingCard: Card = {
  title: '生成解题笔记',
  actions: [
    {
      Icon: CameraEnhanceOutlined,
      title: '拍照解题',
      text: '拍一拍题目 AI帮你分析与解题',
      start: () => captureNote('camera', 'solve'),
    },
    {
      Icon: QuizOutlined,
      title: '从相册选择',
      text: '选择图片，AI帮你分析与解题',
      start: () => captureNote('gallery', 'solve'),
    },
  ],
};
const organizingCard: Card = {
  title: '生成内容笔记',
  actions: [
    {
      Icon: DocumentScannerOutlined,
      title: '拍照整理内容',
      text: '拍一拍 AI帮你整理成笔记',
      start: () => captureNote('camera', 'organize'),
    },
    {
      Icon: ContentPasteOutlined,
      title: '从相册选择',
      text: '选择图片 AI帮你整理成笔记',
      start: () => captureNote('gallery', 'organize'),
    },
  ],
};

/** Asks what a photo is for and where it comes from. */
export const showPhotoMenu = () => openMenu([solvingCard, organizingCard]);

/** The same for a student who wants help with a question. */
export const showSolvingMenu = () => openMenu([solvingCard]);

function openMenu(cards: readonly Card[]): void {
  const sheet = navigator.sheet(
    () => (
      <>
        <SheetHeader title="拍一拍" sheet={sheet} />
        <CardStack>
          {cards.map(({ title, actions }) => (
            <ListCard key={title} title={title}>
              {actions.map(({ Icon, title, text, start }) => (
                <ListItem
                  key={title}
                  icon={<Icon />}
                  title={title}
                  text={text}
                  onTap={() => {
                    sheet.close();
                    start();
                  }}
                />
              ))}
            </ListCard>
          ))}
        </CardStack>
      </>
    ),
    { label: '拍一拍' },
  );
}
