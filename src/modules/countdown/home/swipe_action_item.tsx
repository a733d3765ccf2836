/*
 * Wraps a row so that a swipe opens a sheet with pinning, editing and deleting. The chosen action
 * travels back as the result of the sheet and is run by the row, not by the sheet.
 */
import Delete from '@mui/icons-material/Delete';
import EditOutlined from '@mui/icons-material/EditOutlined';
import MoreHoriz from '@mui/icons-material/MoreHoriz';
import PushPin from '@mui/icons-material/PushPin';
import PushPinOutlined from '@mui/icons-material/PushPinOutlined';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { navigator } from '@/core/navigator';
import { SwipedRow } from '@/widgets/list/swiped_row';
import { CardStack, ListCard, ListItem } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';

interface SwipeActionItemProps {
  title: string;
  isPinned: boolean;
  onPin: () => void;
  onEdit: () => void;
  onDelete: () => void;
  children: ReactNode;
}

const amber = '#F59E0B';
const blue = '#3B82F6';
const red = '#EF4444';

/** A row that, drawn to the left, offers what can be done with it. */
export function SwipeActionItem({ title, isPinned, onPin, onEdit, onDelete, children }: SwipeActionItemProps) {
  const PinIcon = isPinned ? PushPin : PushPinOutlined;
  // The titles serve as React keys in the sheet, so they have to differ from one another.
  const actions = [
    { icon: <PinIcon style={{ color: amber }} />, title: isPinned ? '取消置顶' : '置顶', run: onPin },
    { icon: <EditOutlined style={{ color: blue }} />, title: '编辑', run: onEdit },
    { icon: <Delete style={{ color: red }} />, title: '删除', run: onDelete },
  ];
  const showActions = async () => {
    // The sheet's result is a function: a tap closes it with the action itself, the cancel button
    // with nothing. Inside the map, title is the label of an action; the header and the sheet's
    // label use the title of the row.
    const sheet = navigator.sheet<() => void>(
      (sheet) => (
        <>
          <SheetHeader title={title} sheet={sheet} />
          <CardStack>
            <ListCard>
              {actions.map(({ icon, title, run }) => (
                <ListItem key={title} icon={icon} title={title} onTap={() => sheet.close(run)} />
              ))}
            </ListCard>
            <Button size="large" onClick={() => sheet.close()}>
              取消
            </Button>
          </CardStack>
        </>
      ),
      { label: title },
    );
    // Runs the action after the sheet has answered, so that a page or dialog it opens doesn't
    // compete with the sheet. Without a choice the result is undefined and nothing happens.
    (await sheet.result)?.();
  };
  return (
    <SwipedRow color={blue} icon={<MoreHoriz />} label="操作" onSwiped={showActions}>
      {children}
    </SwipedRow>
  );
}
