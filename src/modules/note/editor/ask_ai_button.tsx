import AutoAwesome from '@mui/icons-material/AutoAwesome';
import { type RefObject, useEffect, useState } from 'react';
import { followSelection } from '@/markdown/marks/follow_selection';
import { SelectionButtons } from '@/markdown/marks/selection_toolbar';

interface AskAiButtonProps {
  /** Where a selection must lie. */
  area: RefObject<HTMLElement | null>;
  onTap: () => void;
}

/** Stands below the selected text once it has settled. Above it the phone shows its own menu, to cut and to copy. */
export function AskAiButton({ area, onTap }: AskAiButtonProps) {
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    // Selections in the pages above are heard of as well, and meanwhile the reference is empty.
    const element = area.current!;
    const show = () => {
      const selection = document.getSelection();
      setShown(selection?.isCollapsed === false && element.contains(selection.anchorNode));
    };
    return followSelection(() => setShown(false), show);
  }, [area]);

  if (!isShown) return null;
  return (
    <SelectionButtons placement="bottom">
      <button
        type="button"
        onClick={() => {
          setShown(false);
          onTap();
        }}
      >
        <AutoAwesome />
        与AI对话
      </button>
    </SelectionButtons>
  );
}
