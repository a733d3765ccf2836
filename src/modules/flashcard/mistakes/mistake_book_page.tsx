/*
 * The page hands one controller to the search, the filters, the list and the panel, so all of them
 * work on the same picks and filters. That controller outlives the page, which is why entering has
 * to clear what should not be found again. `ListedCards` decides whether the cards or a reason for
 * their absence is shown.
 */
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import type { DestinationPage } from '@/core/navigation_controller';
import type { PageDefinition, PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { EmptyState } from '@/widgets/empty_state';
import { useCatchUp } from '@/widgets/list/use_catch_up';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { CardListPage } from '../lists/card_list_page';
import { ListedCards } from '../lists/listed_cards';
import { FilterBarWidget, orange } from './filter_bar_widget';
import { MistakeBookCardsListWidget } from './mistake_book_cards_list_widget';
import { MistakeBookController } from './mistake_book_controller';
import { MistakeBookMultiSelectBottomPanel } from './mistake_book_multi_select_bottom_panel';

/**
 * The type of the page's arguments hangs on this literal, so it must stay the same as the name
 * declared and loaded in registration.ts.
 */
const route = '/flashcard_summary/mistake_book';

/** The cards that the student answered wrongly. */
function MistakeBookPage() {
  // The route may be opened without arguments. That counts as not coming from the study room, and
  // `CardListPage` then gets the route.
  const isFromStudyRoom = usePage<typeof route>().arguments?.fromStudyRoom;
  const controller = useService(MistakeBookController);
  const { list, picks } = controller;
  useCatchUp(list.pages);
  return (
    <CardListPage
      controller={controller}
      title="错题本"
      searchHint="搜索错题..."
      onChooseForTest={() => picks.start()}
      panel={<MistakeBookMultiSelectBottomPanel controller={controller} />}
      route={isFromStudyRoom ? undefined : route}
    >
      <FilterBarWidget controller={controller} />
      <ListedCards
        controller={controller}
        failure={{ title: '加载失败', text: '无法加载错题本内容，请重试' }}
        noneFound="暂无匹配结果"
        color={orange}
        empty={<EmptyState icon={<MenuBookOutlined />} title="错题本暂无内容" text="完成更多测试，错题将显示在这里" />}
      >
        <MistakeBookCardsListWidget controller={controller} />
      </ListedCards>
    </CardListPage>
  );
}

export const page = {
  view: MistakeBookPage,
  // A chosen cause survives this, so the list can be narrowed already when the page is entered.
  onEnter: () => registry.find(MistakeBookController).refreshOnPageShown(),
} satisfies PageDefinition<PageOf<typeof route>> & DestinationPage;
