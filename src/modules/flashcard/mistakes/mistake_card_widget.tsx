/*
 * One mistake is drawn as a card that can be picked, and a tap on it does one of three things,
 * depending on picking and search. The outer component observes the picks and is drawn again when
 * they change, while the body depends on nothing but card and number. The body shows a shortened
 * card, but detail, analysis and picks get the whole one.
 */
import AnalyticsOutlined from '@mui/icons-material/AnalyticsOutlined';
import { observer } from 'mobx-react-lite';
import { memo } from 'react';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { libraryCardKinds } from '../card_kinds';
import { CardPhoto } from '../card_photo';
import { CardAnswer, CardOptions, CardQuestion } from '../card_view';
import { showCardDetail } from '../cards/card_detail';
import { openMistakeAnalysis } from '../cards/solution_analysis';
import { errorCauseNames } from '../error_causes';
import { CardAction, NoteButton, PickableCard } from '../lists/pickable_card';
import { shortCard } from '../lists/short_card';
import type { MistakeBookController } from './mistake_book_controller';
import styles from './mistake_card_widget.module.css';

interface MistakeCardProps {
  controller: MistakeBookController;
  card: FlashcardModel;
  /** In its section. */
  number: number;
}

/** A card of the mistake book, with what is known about the student's mistakes. */
export const MistakeCardWidget = observer(({ controller, card, number }: MistakeCardProps) => {
  const { picks, isSearching, searchQuery } = controller;
  const { color } = libraryCardKinds.find(({ type }) => type === card.type)!;
  const onTap = () => {
    // The order matters: once cards are picked, a tap toggles even during a search. In a search
    // the first tap begins to pick, with this card as the first, and the detail opens only outside
    // both.
    if (picks.isSelecting) picks.toggle(card);
    else if (isSearching || searchQuery) picks.start(card);
    else showCardDetail(card, color, '错题详情');
  };
  // A long press begins to pick without passing this card, unlike a tap in a search.
  return (
    <PickableCard
      picks={picks}
      card={card}
      color={color}
      className={styles.card}
      onTap={onTap}
      onLongPress={() => picks.start()}
      actions={
        <>
          <NoteButton card={card} />
          <CardAction kind="analysis" icon={<AnalyticsOutlined />} onTap={() => openMistakeAnalysis(card, '错题分析')}>
            错因分析
          </CardAction>
        </>
      }
    >
      <CardBody card={card} number={number} />
    </PickableCard>
  );
});

/** Is not drawn again while cards are picked. */
const CardBody = memo(({ card, number }: { card: FlashcardModel; number: number }) => {
  // With at most 300 characters in the question, the answer and each option, this is the card
  // itself; an answer of 301 makes a shortened copy.
  const shown = shortCard(card);
  const isPhotoCard = card.type === FlashcardType.manualEntry;
  // Two causes and 3 mistakes read as both names joined by 、, then the dot and 错误3次. Without
  // causes the dot before the count goes, too.
  const causes = card.errorAttributions.map(({ type }) => errorCauseNames[type]);
  return (
    <>
      <p className={styles.facts}>
        {card.subjectTag && <span>{card.subjectTag.name} · </span>}
        {causes.length > 0 && <span className={styles.causes}>{causes.join('、')}</span>}
        <span>
          {causes.length > 0 && ' · '}错误{card.mistakeCount}次
        </span>
      </p>
      {isPhotoCard && (
        <div className={styles.photo}>
          <CardPhoto card={card} />
        </div>
      )}
      <CardQuestion card={shown} number={number} />
      <CardOptions card={shown} isSolved />
      {!isPhotoCard && <CardAnswer card={shown} />}
    </>
  );
});
