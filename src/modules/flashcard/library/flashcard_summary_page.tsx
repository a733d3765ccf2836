/*
 * Shows the library list of the cards that the model wrote, and what stands in its place when it
 * is empty. The page takes the "model" controller and hands it to the shared frame, to the list
 * and to the empty state, so all three work on the same filters. The empty state has two forms,
 * depending on the kind of card that the list was read for.
 */
import EditNote from '@mui/icons-material/EditNote';
import Refresh from '@mui/icons-material/Refresh';
import StyleOutlined from '@mui/icons-material/StyleOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { PageDefinition } from '@/core/navigator';
import { EmptyState } from '@/widgets/empty_state';
import { useService } from '@/widgets/navigation/page_context';
import { textIn } from '@/widgets/theme/color_utils';
import { useMainPages } from '../lists/flashcard_bottom_nav';
import { cardKindOf, OptimizedFlashcardListWidget } from './ai_flashcard_list';
import { FlashCardBookEmpty } from './flash_card_book_empty';
import { FlashcardSummaryController } from './flashcard_summary_controller';
import { LibraryPage } from './library_page';

const purple = 'light-dark(#9c27b0, #ce93d8)';

/** The cards that the model wrote. */
function FlashcardSummaryPage() {
  const controller = useService(FlashcardSummaryController, 'model');
  return (
    <LibraryPage
      controller={controller}
      title="AI题卡"
      searchHint="搜索题卡..."
      route="/flashcard_summary"
      noneFound="暂无匹配结果"
      empty={<NoCards controller={controller} />}
    >
      <OptimizedFlashcardListWidget controller={controller} />
    </LibraryPage>
  );
}

export const page: PageDefinition = { view: FlashcardSummaryPage };

/**
 * An observer of its own, since the page component is none and would not follow a change of the
 * shown kind.
 */
const NoCards = observer(({ controller }: { controller: FlashcardSummaryController }) => {
  const showMainPage = useMainPages();
  const { shownType, setTypeFilter } = controller;
  // The kind comes from the list that was read, not from the latest choice, so the name in the
  // title fits the empty list on the screen while another one is being read. Setting the kind to
  // null lifts it whatever was chosen.
  if (shownType) {
    const { name, color, Icon } = cardKindOf(shownType);
    return (
      <EmptyState
        icon={<Icon style={{ color, opacity: 0.7 }} />}
        title={`没有找到${name}`}
        action={
          <Button style={{ color: textIn(color) }} startIcon={<Refresh />} onClick={() => setTypeFilter(null)}>
            显示全部题卡
          </Button>
        }
      />
    );
  }
  return (
    <FlashCardBookEmpty
      icon={<StyleOutlined />}
      title="题库还是空的"
      subtitle="创建笔记时由AI自动生成题卡，帮助你更好地记忆和理解知识点"
      color={purple}
      action={
        <Button style={{ color: purple }} startIcon={<EditNote />} onClick={() => showMainPage('HOME')}>
          回到首页
        </Button>
      }
    />
  );
});
