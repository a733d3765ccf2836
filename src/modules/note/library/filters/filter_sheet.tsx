/*
 * Puts the library's filters on cards in a sheet, with the controller as the single source of what
 * is switched on. The first two rows toggle in place, so several can be changed in one visit. The
 * last two leave the sheet for a separate chooser, which receives the same controller and writes
 * its result there.
 */
import ArchiveOutlined from '@mui/icons-material/ArchiveOutlined';
import FavoriteBorder from '@mui/icons-material/FavoriteBorder';
import FilterAltOutlined from '@mui/icons-material/FilterAltOutlined';
import School from '@mui/icons-material/School';
import { observer } from 'mobx-react-lite';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { CardStack, ListCard, ListItem } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';
import { openKeywordFilter } from '../../keywords/open_keyword_filter';
import type { NoteController } from '../../shared/note_controller';
import { showMasteryFilterDialog } from './mastery_filter_dialog';

/**
 * The navigator passes the handle of the new sheet to the builder, which is how the content is
 * able to close itself.
 */
export function showFilterSheet(controller: NoteController): void {
  navigator.sheet((sheet) => <FilterSheet controller={controller} sheet={sheet} />, { label: '筛选笔记' });
}

const FilterSheet = observer(({ controller, sheet }: { controller: NoteController; sheet: OverlayHandle }) => {
  // Takes the opener first and returns the handler for the tap, so both rows that lead elsewhere
  // share the same order of steps.
  const goOn = (open: (controller: NoteController) => void) => () => {
    // Closing comes first, so that the chooser replaces the sheet instead of covering it.
    sheet.close();
    open(controller);
  };
  return (
    <>
      <SheetHeader title="筛选笔记" sheet={sheet} />
      <CardStack>
        <ListCard>
          <ListItem
            icon={<FavoriteBorder />}
            title="收藏笔记"
            text="只显示收藏的笔记"
            isOn={controller.showFavoritesOnly}
            onTap={controller.toggleFavoriteFilter}
          />
        </ListCard>
        <ListCard>
          <ListItem
            icon={<ArchiveOutlined />}
            title="归档笔记"
            text="显示归档的笔记"
            isOn={controller.isArchiveMode}
            onTap={controller.toggleArchiveMode}
          />
        </ListCard>
        <ListCard>
          <ListItem
            icon={<School />}
            title="掌握程度"
            text="按掌握程度筛选"
            isOn={controller.selectedMastery !== null}
            onTap={goOn(showMasteryFilterDialog)}
          />
        </ListCard>
        <ListCard>
          <ListItem
            icon={<FilterAltOutlined />}
            title="关键词筛选"
            text="按关键词筛选笔记"
            isOn={controller.selectedKeywords.length > 0}
            onTap={goOn(openKeywordFilter)}
          />
        </ListCard>
      </CardStack>
    </>
  );
});
