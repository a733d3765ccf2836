/*
 * Shows the library list of the cards made from photos and the hint that stands there when it has
 * none. The page gives the "photos" controller to the shared frame and to the list. The exported
 * definition also resets that controller when the page is entered.
 */
import EditNote from '@mui/icons-material/EditNote';
import UploadFile from '@mui/icons-material/UploadFile';
import Button from '@mui/material/Button';
import type { DestinationPage } from '@/core/navigation_controller';
import type { PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { useService } from '@/widgets/navigation/page_context';
import { textIn } from '@/widgets/theme/color_utils';
import { useMainPages } from '../lists/flashcard_bottom_nav';
import { FlashCardBookEmpty } from './flash_card_book_empty';
import { FlashcardSummaryController } from './flashcard_summary_controller';
import { LibraryPage } from './library_page';
import { ManualEntryFlashcardListWidget, photoCardColor } from './manual_entry_flashcard_list';

/** The cards made from own photos. */
function MyUploadsPage() {
  const controller = useService(FlashcardSummaryController, 'photos');
  return (
    <LibraryPage
      controller={controller}
      title="我拍的"
      searchHint="搜索我上传的题卡..."
      route="/my_uploads"
      noneFound="暂无匹配的图片题卡"
      empty={<NoCards />}
    >
      <ManualEntryFlashcardListWidget controller={controller} />
    </LibraryPage>
  );
}

export const page = {
  view: MyUploadsPage,
  // Runs outside a component, so it asks the registry instead of using the hook. The name must be
  // the same as in the page, or another list would be reset. Search text and subject are cleared,
  // and picking ends with them.
  onEnter: () => registry.find(FlashcardSummaryController, 'photos').refreshOnPageShown(),
} satisfies PageDefinition & DestinationPage;

/**
 * Needs no controller, unlike its counterpart for the model's cards: this list has a single kind,
 * so there is no filter by kind to lift.
 */
function NoCards() {
  const showMainPage = useMainPages();
  return (
    <FlashCardBookEmpty
      icon={<UploadFile />}
      title="还没有上传的图片题卡"
      subtitle="打开一条笔记，点底部的“Anki题卡”，再选“拍照生成题卡”"
      color={photoCardColor}
      action={
        <Button style={{ color: textIn(photoCardColor) }} startIcon={<EditNote />} onClick={() => showMainPage('HOME')}>
          去选一条笔记
        </Button>
      }
    />
  );
}
