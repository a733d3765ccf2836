/*
 * Shows four ways to narrow the notes in a sheet over the page. Favourites and archive are
 * switched directly on the controller and leave the sheet open, while mastery and keywords close
 * it and hand the controller to another opener. The rows keep no state of their own: each reads
 * from the controller whether it is on, and the observer redraws them when that changes.
 */
import ArchiveOutlined from '@mui/icons-material/ArchiveOutlined';
import Check from '@mui/icons-material/Check';
import Close from '@mui/icons-material/Close';
import FavoriteBorder from '@mui/icons-material/FavoriteBorder';
import FilterAltOutlined from '@mui/icons-material/FilterAltOutlined';
import School from '@mui/icons-material/School';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { showKeywordFilterSheet } from '../keywords/keyword_filter_sheet';
import styles from './filter_choices.module.css';
import { showMasteryFilterDialog } from './mastery_filter_dialog';
import type { NoteController } from './note_controller';

export function showFilterSheet(controller: NoteController): void {
  navigator.sheet((sheet) => <FilterSheet controller={controller} sheet={sheet} />, { label: '筛选笔记' });
}

const FilterSheet = observer(({ controller, sheet }: { controller: NoteController; sheet: OverlayHandle }) => {
  // Builds a tap handler instead of acting at once, so a row can be given goOn(...) while it
  // renders and nothing opens before the tap.
  const goOn = (open: (controller: NoteController) => void) => () => {
    // This sheet is closed before the next opener runs, so the choice that follows is not stacked
    // on top of it.
    sheet.close();
    open(controller);
  };
  return (
    <div className={styles.sheet}>
      <div className={styles.head}>
        <h2>筛选笔记</h2>
        <IconButton aria-label="关闭" onClick={() => sheet.close()}>
          <Close />
        </IconButton>
      </div>
      <Option
        Icon={FavoriteBorder}
        title="收藏笔记"
        text="只显示收藏的笔记"
        isOn={controller.showFavoritesOnly}
        onTap={controller.toggleFavoriteFilter}
      />
      <Option
        Icon={ArchiveOutlined}
        title="归档笔记"
        text="显示归档的笔记"
        isOn={controller.isArchiveMode}
        onTap={controller.toggleArchiveMode}
      />
      <Option
        Icon={School}
        title="掌握程度"
        text="按掌握程度筛选"
        isOn={controller.selectedMastery !== null}
        onTap={goOn(showMasteryFilterDialog)}
      />
      <Option
        Icon={FilterAltOutlined}
        title="关键词筛选"
        text="按关键词筛选笔记"
        isOn={controller.selectedKeywords.length > 0}
        onTap={goOn(showKeywordFilterSheet)}
      />
    </div>
  );
});

interface OptionProps {
  Icon: ComponentType<{ className?: string }>;
  title: string;
  text: string;
  /**
   * Drives both the check mark and aria-pressed, so what is seen and what is read out agree.
   */
  isOn: boolean;
  onTap: () => void;
}

function Option({ Icon, title, text, isOn, onTap }: OptionProps) {
  return (
    <button type="button" className={styles.option} aria-pressed={isOn} onClick={onTap}>
      <Icon className={styles.icon} />
      <span>
        {title}
        <small>{text}</small>
      </span>
      {isOn && <Check className={styles.icon} />}
    </button>
  );
}
