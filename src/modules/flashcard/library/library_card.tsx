/*
 * Draws one card of the library and decides what a tap, a long press and the buttons on it do. The
 * caller supplies the colour and the content, and the card adds the subject and the actions.
 * Picking, searching and deleting are states of the controller, shared by the cards of a list, so
 * the same tap can have different results.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import type { FlashcardModel } from '@/models/flashcard_model';
import type { TagModel } from '@/models/tag_model';
import { subjectLook } from '../card_subjects';
import { deleteCardAfterQuestion } from '../cards/card_deletion';
import { showCardDetail } from '../cards/card_detail';
import { openSolutionAnalysis } from '../cards/solution_analysis';
import { CardAction, NoteButton, PickableCard } from '../lists/pickable_card';
import type { FlashcardSummaryController } from './flashcard_summary_controller';
import styles from './library_card.module.css';

interface LibraryCardProps {
  controller: FlashcardSummaryController;
  card: FlashcardModel;
  /**
   * Also handed on to the detail when the card is opened.
   */
  color: string;
  /** Marks the card as one of its kind. */
  hasBar?: boolean;
  /** What is on the card. A tap on an element with `data-opens-detail` opens the detail, whatever the mode. */
  children: ReactNode;
}

/** A card of the library with its subject, unless all cards of the list have the same. */
export const LibraryCard = observer(({ controller, card, color, hasBar, children }: LibraryCardProps) => {
  const { picks, isSearching, selectedSubjectTag, toggleCardSelection, startMultiSelectMode } = controller;
  // With a filter on subject 3, a card of subject 3 shows no subject; without a filter it does. A
  // card without a subject shows none in either case.
  const subject = card.subjectTag?.id === selectedSubjectTag?.id ? null : card.subjectTag;
  const onTap = (target: Element) => {
    // The order decides. A marked element, or anything inside it, wins over picking, or the detail
    // could not be reached while cards are picked. Next, picking toggles the card. During a search
    // without picking, the first tap starts picking with this card.
    if (target.closest('[data-opens-detail]')) showCardDetail(card, color);
    else if (picks.isSelecting) toggleCardSelection(card);
    else if (isSearching) startMultiSelectMode(card);
    else showCardDetail(card, color);
  };
  // Reads isDeleting at the tap, not while drawing, so the value is current and the card is not
  // drawn again when a deletion starts or ends.
  const remove = () => {
    if (!controller.isDeleting) void deleteCardAfterQuestion(() => controller.deleteCards([card]));
  };
  return (
    <PickableCard
      picks={picks}
      card={card}
      color={color}
      onTap={onTap}
      onLongPress={() => startMultiSelectMode(card)}
      actions={
        <>
          <NoteButton card={card} />
          <CardAction kind="analysis" icon={<LightbulbOutlined />} onTap={() => openSolutionAnalysis(card)}>
            解题思路
          </CardAction>
          <CardAction kind="delete" icon={<DeleteOutlined />} onTap={remove}>
            删除
          </CardAction>
        </>
      }
    >
      {hasBar && <i className={styles.bar} />}
      {subject && <SubjectSign subject={subject} hasIcon={hasBar} />}
      {children}
    </PickableCard>
  );
});

/**
 * The colour reaches the stylesheet as the custom property --subject. The cast is needed because
 * CSSProperties does not know such names.
 */
function SubjectSign({ subject, hasIcon }: { subject: TagModel; hasIcon: boolean | undefined }) {
  const { color, Icon } = subjectLook(subject.name);
  return (
    <span className={styles.subject} style={{ '--subject': color } as CSSProperties}>
      {hasIcon && <Icon />}
      {subject.name}
    </span>
  );
}
