/*
 * Tells that nothing was found, in words that depend on whether a keyword was searched for or only
 * days were chosen, and offers a button that leads back to learning.
 */
import ChatBubbleOutlined from '@mui/icons-material/ChatBubbleOutlined';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { NavigationController } from '@/core/navigation_controller';
import { registry } from '@/core/registry';
import { EmptyState } from '@/widgets/empty_state';
import { usePage } from '@/widgets/navigation/page_context';

interface EmptySearchStateProps {
  keyword: string;
  /** A button that may help to find it. */
  children?: ReactNode;
}

/** Takes the list's place when nothing was found. */
export function EmptySearchState({ keyword, children }: EmptySearchStateProps) {
  const page = usePage();
  // The controller is looked up on the click and not while rendering, so the state can be shown
  // before one is registered. The tab is changed before this page closes.
  const learn = () => {
    registry.find(NavigationController).changeIndex('HOME');
    page.close();
  };
  return (
    <EmptyState
      title={keyword ? `没找到"${keyword}"相关的内容~` : '这天空空如也~'}
      text={
        keyword
          ? '换个关键词试试？\n或者让阿墨陪伴你，开始新的学习吧！'
          : '看来这段时间还没有学习记录，\n不如现在就去开始新的学习吧！'
      }
      action={
        <>
          {children}
          <Button variant="contained" startIcon={<ChatBubbleOutlined />} onClick={learn}>
            去学习
          </Button>
        </>
      }
    />
  );
}
