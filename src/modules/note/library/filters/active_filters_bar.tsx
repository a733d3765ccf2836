/*
 * Renders one chip for each filter it finds on the controller, followed by a button that clears
 * them together. Each chip's delete handler calls back into the controller, and the observer then
 * redraws the bar without it. With nothing to show, the bar takes up no room at all.
 */
import FilterAltOff from '@mui/icons-material/FilterAltOff';
import { observer } from 'mobx-react-lite';
import { TagCategory } from '@/models/tag_model';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import type { NoteController } from '../../shared/note_controller';
import { NoteTagChip } from '../note_tag_chip';
import styles from './active_filters_bar.module.css';

/**
 * Shared by the group and mastery chips, to set them apart from the others; a fifth of what lies
 * behind shows through.
 */
const tertiary = 'color-mix(in srgb, var(--mui-palette-scheme-tertiaryContainer) 80%, transparent)';

/** Every filter in force but the subject, which the bar above shows. */
export const ActiveFiltersBar = observer(({ controller }: { controller: NoteController }) => {
  const { isArchiveMode, showFavoritesOnly, selectedGroup, selectedMastery, selectedKeywords } = controller;
  // A selected tag of another category gets no chip from this list and does not keep the bar open
  // by itself.
  const customTags = controller.selectedTags.filter((tag) => tag.category === TagCategory.custom);
  // This can hold the group or mastery object rather than a boolean, so use it only for its
  // truthiness.
  const isAny = isArchiveMode || showFavoritesOnly || selectedGroup || selectedMastery || customTags.length > 0;
  if (!isAny && selectedKeywords.length === 0) return null;
  return (
    <div className={styles.bar}>
      {isArchiveMode && <NoteTagChip label="归档" onDeleted={controller.toggleArchiveMode} />}
      {showFavoritesOnly && <NoteTagChip label="收藏" onDeleted={controller.toggleFavoriteFilter} />}
      {selectedGroup && (
        <NoteTagChip label={selectedGroup.name} onDeleted={controller.clearGroupFilter} backgroundColor={tertiary} />
      )}
      {selectedMastery && (
        <NoteTagChip
          label={selectedMastery.name}
          onDeleted={() => controller.filterByMastery(null)}
          backgroundColor={tertiary}
        />
      )}
      {customTags.map((tag) => (
        <NoteTagChip key={tag.id} label={tag.name} onDeleted={() => controller.toggleTag(tag)} />
      ))}
      {selectedKeywords.map((keyword) => (
        <NoteTagChip key={keyword} label={keyword} onDeleted={() => controller.toggleKeyword(keyword)} />
      ))}
      <button
        type="button"
        className={styles.reset}
        onClick={() => {
          // Comes before the clearing, because the bar can vanish with its filters and a quick
          // second tap would land on whatever takes its place.
          ignoreSecondTap();
          controller.clearAllFilters();
        }}
      >
        <FilterAltOff />
        重置
      </button>
    </div>
  );
});
