import Check from '@mui/icons-material/Check';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode, SyntheticEvent } from 'react';
import { navigator } from '@/core/navigator';
import type { FlashcardModel } from '@/models/flashcard_model';
import type { TagModel } from '@/models/tag_model';
import { pressHandlers } from '@/widgets/press_handlers';
import { subjectLook } from '../card_subjects';
import { CardFrame } from '../card_view';
import { deleteCardAfterQuestion } from '../cards/card_deletion';
import { showCardDetail } from '../cards/card_detail';
import { openSolutionAnalysis } from '../cards/solution_analysis';
import type { FlashcardSummaryController } from './flashcard_summary_controller';
import styles from './library_card.module.css';

interface LibraryCardProps {
  controller: FlashcardSummaryController;
  card: FlashcardModel;
  /** Of the detail sheet. */
  color: string;
  /** Marks the card as one of its kind. */
  hasBar?: boolean;
  /** What is on the card. A tap on an element with `data-opens-detail` opens the detail, whatever the mode. */
  children: ReactNode;
}

/** A card of the library, which can be opened, picked and, while none is picked, worked with. */
export const LibraryCard = observer(({ controller, card, color, hasBar, children }: LibraryCardProps) => {
  const { picks, selectedSubjectTag } = controller;
  const { isPicking } = picks;
  const isPicked = picks.has(card);
  const subject = card.subjectTag?.id === selectedSubjectTag?.id ? null : card.subjectTag;

  const onTap = (target: Element) => {
    if (target.closest('[data-opens-detail]')) showCardDetail(card, color);
    else if (isPicking) controller.toggleCardSelection(card);
    else if (controller.isSearching) controller.startMultiSelectMode(card);
    else showCardDetail(card, color);
  };
  const onLongPress = () => {
    if (!isPicking) controller.startMultiSelectMode(card);
  };
  return (
    <div
      className={styles.card}
      data-picked={isPicked || undefined}
      style={{ '--kind': color } as CSSProperties}
      {...pressHandlers((event) => onTap(event.target as Element), onLongPress)}
    >
      <CardFrame actions={!isPicking && <CardActions controller={controller} card={card} />}>
        <button
          type="button"
          className={styles.whole}
          aria-label={isPicking ? '选择题卡' : '查看题目详情'}
          aria-pressed={isPicking ? isPicked : undefined}
        />
        {hasBar && <i className={styles.bar} />}
        {isPicking && <span className={styles.mark}>{isPicked && <Check />}</span>}
        {subject && <SubjectSign subject={subject} hasIcon={hasBar} />}
        {children}
      </CardFrame>
    </div>
  );
});

function SubjectSign({ subject, hasIcon }: { subject: TagModel; hasIcon: boolean | undefined }) {
  const { color, Icon } = subjectLook(subject.name);
  return (
    <span className={styles.subject} style={{ '--subject': color } as CSSProperties}>
      {hasIcon && <Icon />}
      {subject.name}
    </span>
  );
}

function CardActions({ controller, card }: { controller: FlashcardSummaryController; card: FlashcardModel }) {
  const remove = () => {
    if (!controller.isDeleting) void deleteCardAfterQuestion(() => controller.deleteCards([card]));
  };
  return (
    <div className={styles.actions} onPointerDown={staysHere} onClick={staysHere}>
      <Button
        size="small"
        className={styles.note}
        startIcon={<StickyNote2Outlined />}
        onClick={() => navigator.toNamed('/note', { arguments: { noteId: card.noteId } })}
      >
        查看笔记
      </Button>
      <Button
        size="small"
        className={styles.solution}
        startIcon={<LightbulbOutlined />}
        onClick={() => openSolutionAnalysis(card)}
      >
        解题思路
      </Button>
      <Button size="small" className={styles.delete} startIcon={<DeleteOutlined />} onClick={remove}>
        删除
      </Button>
    </div>
  );
}

/** The card around the buttons has a tap of its own. */
const staysHere = (event: SyntheticEvent) => event.stopPropagation();
