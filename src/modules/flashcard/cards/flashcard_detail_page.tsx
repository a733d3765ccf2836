import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import School from '@mui/icons-material/School';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { AppPage } from '@/widgets/app_page';
import { ChoiceChips } from '@/widgets/chips';
import { EmptyState } from '@/widgets/empty_state';
import { VirtualList } from '@/widgets/list/virtual_list';
import { textIn } from '@/widgets/theme/color_utils';
import { savedCardKinds } from '../card_kinds';
import { CardPhoto } from '../card_photo';
import { CardFrame, CardNumber, CardView } from '../card_view';
import { showCardDetail } from './card_detail';
import { FlashcardDetailController } from './flashcard_detail_controller';
import styles from './flashcard_detail_page.module.css';

interface FlashcardDetailPageProps {
  /** In the order in which they are shown. */
  cards: readonly FlashcardModel[];
  /** Stands before the number of cards: "我的题卡", "我的错题". */
  title: string;
  /** Gives each card a "删除" button; needs `onDelete`. */
  allowDelete?: boolean;
  /** Deletes the card in the store; true when that succeeded. */
  onDelete?: (cardId: number) => Promise<boolean>;
  /** The arrow in the bar; without it the page just closes. */
  onBack?: () => void;
  /** Gives each card a "解题思路" button. */
  onSolutionAnalysis?: (card: FlashcardModel) => void;
  /** Gets the cards that the page has at that moment. */
  onStartTest: (cards: readonly FlashcardModel[]) => void;
}

const kindOf = (type: FlashcardType) => savedCardKinds.find((kind) => kind.type === type)!;
const colorOf = (type: FlashcardType) => kindOf(type).color;

/** The saved cards of a note, by kind, each with its actions. */
export const FlashcardDetailPage = observer((props: FlashcardDetailPageProps) => {
  const { title, allowDelete, onDelete, onBack, onSolutionAnalysis, onStartTest } = props;
  const [controller] = useState(() => new FlashcardDetailController(props.cards));
  const { allCards, filteredCards, filterType } = controller;
  const scroller = useScrollToTop(filterType);

  const actionsOf = (card: FlashcardModel): ReactNode => (
    <>
      {onSolutionAnalysis && (
        <Button size="small" startIcon={<LightbulbOutlined />} onClick={() => onSolutionAnalysis(card)}>
          解题思路
        </Button>
      )}
      {allowDelete && onDelete && (
        <Button
          size="small"
          color="inherit"
          className={styles.delete}
          startIcon={<DeleteOutlined />}
          onClick={() => void controller.deleteCard(card, onDelete)}
        >
          删除
        </Button>
      )}
    </>
  );

  return (
    <AppPage
      title={`${title} (${allCards.length} 道题)`}
      onBack={onBack}
      isFixed
      footer={
        <footer className={styles.footer}>
          <Button
            fullWidth
            size="large"
            variant="contained"
            disabled={allCards.length === 0}
            startIcon={<School />}
            onClick={() => onStartTest(allCards)}
          >
            开始测试
          </Button>
        </footer>
      }
    >
      {allCards.length === 0 ? (
        <EmptyState title="没有生成任何题卡" />
      ) : (
        <VirtualList
          items={filteredCards}
          keyOf={(card) => card.id!}
          header={<KindFilter controller={controller} />}
          scrollerRef={scroller}
        >
          {(card, index) => (
            <div className={styles.row}>
              {card.type === FlashcardType.manualEntry ? (
                <PhotoCard card={card} number={index + 1} actions={actionsOf(card)} />
              ) : (
                <CardView card={card} number={index + 1} actions={actionsOf(card)} />
              )}
            </div>
          )}
        </VirtualList>
      )}
    </AppPage>
  );
});

/** Offers the kinds that there are. The numbers stay those of all cards. */
const KindFilter = observer(({ controller }: { controller: FlashcardDetailController }) => {
  const { allCards, filterType, applyFilter, cardsOf } = controller;
  const types = savedCardKinds.map(({ type }) => type).filter((type) => cardsOf(type).length > 0);
  return (
    <div className={styles.kinds}>
      <ChoiceChips
        choices={[null, ...types]}
        chosen={filterType}
        label={(type) => (type ? `${kindOf(type).name} (${cardsOf(type).length})` : `全部 (${allCards.length})`)}
        color={(type) => (type ? colorOf(type) : undefined)}
        onTap={applyFilter}
      />
    </div>
  );
});

/** Made by the student from a photo: the answer is only in the detail sheet. */
function PhotoCard({ card, number, actions }: { card: FlashcardModel; number: number; actions: ReactNode }) {
  return (
    <CardFrame actions={actions}>
      <button
        type="button"
        className={styles.detail}
        aria-label="查看题目详情"
        onClick={() => showCardDetail(card, colorOf(card.type))}
      />
      <div className={styles.kind} style={{ color: textIn(colorOf(card.type)) }}>
        <CardNumber number={number} />
        {kindOf(card.type).name}
      </div>
      <CardPhoto card={card} />
      {MarkdownStyleProvider.buildQuestionAnswerMarkdown(card.question, {
        style: { fontSize: '0.875rem', fontWeight: 500, lineHeight: 1.5 },
      })}
    </CardFrame>
  );
}

/** Another choice of cards is read from its beginning. From far away only the last screens of the way are shown. */
function useScrollToTop(choice: unknown) {
  const scroller = useRef<HTMLDivElement>(null);
  const shown = useRef(choice);
  useEffect(() => {
    const element = scroller.current;
    if (!element || shown.current === choice) return;
    shown.current = choice;
    element.scrollTop = Math.min(element.scrollTop, 2 * element.clientHeight);
    element.scrollTo({ top: 0, behavior: 'smooth' });
  }, [choice]);
  return scroller;
}
