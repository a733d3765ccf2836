import CameraEnhanceOutlined from '@mui/icons-material/CameraEnhanceOutlined';
import Close from '@mui/icons-material/Close';
import ContentPasteOutlined from '@mui/icons-material/ContentPasteOutlined';
import DocumentScannerOutlined from '@mui/icons-material/DocumentScannerOutlined';
import QuizOutlined from '@mui/icons-material/QuizOutlined';
import IconButton from '@mui/material/IconButton';
import type { ComponentType } from 'react';
import { navigator } from '@/core/navigator';
import { captureNote } from './new_notes';
import styles from './photo_menu.module.css';

interface Action {
  readonly Icon: ComponentType;
  readonly title: string;
  readonly text: string;
  readonly start: () => void;
}

const cards: readonly { title: string; actions: readonly Action[] }[] = [
  {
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
  },
  {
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
  },
];

/** Asks what a photo is for and where it comes from. */
export function showPhotoMenu(): void {
  const sheet = navigator.sheet(
    () => (
      <div className={styles.menu}>
        <div className={styles.head}>
          <h2>拍一拍</h2>
          <IconButton aria-label="关闭" onClick={() => sheet.close()}>
            <Close />
          </IconButton>
        </div>
        {cards.map(({ title, actions }) => (
          <section key={title} className={styles.card}>
            <h3>{title}</h3>
            {actions.map(({ Icon, title, text, start }) => (
              <button
                key={title}
                type="button"
                className={styles.action}
                onClick={() => {
                  sheet.close();
                  start();
                }}
              >
                <Icon />
                <span>
                  {title}
                  <small>{text}</small>
                </span>
              </button>
            ))}
          </section>
        ))}
      </div>
    ),
    { label: '拍一拍' },
  );
}
