import AutoAwesome from '@mui/icons-material/AutoAwesome';
import ContentCopy from '@mui/icons-material/ContentCopy';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import StyleOutlined from '@mui/icons-material/StyleOutlined';
import Popper, { type PopperProps } from '@mui/material/Popper';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import { MarkdownOperation } from '@/markdown_text/markup_format';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import type { CustomTextSelectionControls } from './selection_controls';
import styles from './selection_toolbar.module.css';

/** The place of the present selection, which stays known when the selection is gone. */
function selectedPlace(): PopperProps['anchorEl'] {
  const range = document.getSelection()!.getRangeAt(0);
  return {
    getBoundingClientRect: () => range.getBoundingClientRect(),
    contextElement: range.startContainer.parentElement!,
  };
}

/** Below the selection the phone draws its handles. */
const distance = ({ placement }: { placement: string }) => [0, placement === 'top' ? 8 : 32];

const modifiers: PopperProps['modifiers'] = [
  { name: 'offset', options: { offset: distance } },
  // Over a selection higher than the screen it stays in sight.
  { name: 'preventOverflow', options: { altAxis: true, tether: false, padding: 8 } },
];

interface SelectionButtonsProps {
  placement?: 'top' | 'bottom';
  children: ReactNode;
}

/** Lies beside the selected text. */
export function SelectionButtons({ placement = 'top', children }: SelectionButtonsProps) {
  const [place] = useState(selectedPlace);
  return (
    <Popper open disablePortal anchorEl={place} placement={placement} modifiers={modifiers} sx={{ zIndex: 1 }}>
      {/* A tap must not take the selection away before the button has it. */}
      <div
        role="toolbar"
        aria-label="选中的文本"
        className={styles.toolbar}
        onPointerDown={(event) => event.preventDefault()}
        onMouseDown={(event) => event.preventDefault()}
        onClick={ignoreSecondTap}
      >
        {children}
      </div>
    </Popper>
  );
}

/** Lies over the selected text once it has settled. */
export const SelectionToolbar = observer(({ controls }: { controls: CustomTextSelectionControls }) => {
  useEffect(() => controls.follow(), [controls]);
  if (!controls.selected) return null;
  return (
    <SelectionButtons>
      <button type="button" onClick={() => void controls.perform(MarkdownOperation.question)}>
        <AutoAwesome />
        与AI对话
      </button>
      <button type="button" onClick={() => void controls.perform(MarkdownOperation.flashcard)}>
        <StyleOutlined />
        生成题卡
      </button>
      <button type="button" onClick={() => void controls.perform(MarkdownOperation.idea)}>
        <LightbulbOutlined />
        写想法
      </button>
      <button type="button" onClick={() => void controls.copy()}>
        <ContentCopy />
        复制
      </button>
    </SelectionButtons>
  );
});
