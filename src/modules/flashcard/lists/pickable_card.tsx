import Check from '@mui/icons-material/Check';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode, SyntheticEvent } from 'react';
import { navigator } from '@/core/navigator';
import type { FlashcardModel } from '@/models/flashcard_model';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import type { ListSelection } from '@/widgets/list/list_selection';
import { pressHandlers } from '@/widgets/press_handlers';
import { CardFrame } from '../card_view';
import styles from './pickable_card.module.css';

interface PickableCardProps {
  picks: ListSelection<FlashcardModel>;
  card: FlashcardModel;
  /** That of its kind; the style sheets find it as `--kind`. */
  color: string;
  className?: string;
  /** Hears what on the card was tapped. */
  onTap: (target: Element) => void;
  /** Not while cards are picked. */
  onLongPress: () => void;
  /** Buttons, there while no card is picked. */
  actions: ReactNode;
  children: ReactNode;
}

/** A card in a list from which cards are picked. */
export const PickableCard = observer((props: PickableCardProps) => {
  const { picks, card, color, className = '', onTap, onLongPress, actions, children } = props;
  const { isSelecting: isPicking } = picks;
  const isPicked = picks.has(card);
  // A tap that begins to pick cards picks one; a second one would drop it again.
  const guard = useDoubleTapGuard(isPicking);
  return (
    <div
      className={`${styles.card} ${className}`}
      data-picking={isPicking || undefined}
      data-picked={isPicked || undefined}
      style={{ '--kind': color } as CSSProperties}
      onClickCapture={guard}
      {...pressHandlers(
        (event) => onTap(event.target as Element),
        () => !isPicking && onLongPress(),
      )}
    >
      <CardFrame
        actions={
          !isPicking && (
            <div className={styles.actions} onPointerDown={staysHere} onClick={staysHere}>
              {actions}
            </div>
          )
        }
      >
        <button
          type="button"
          className={styles.whole}
          aria-label={isPicking ? '选择题卡' : '查看题目详情'}
          aria-pressed={isPicking ? isPicked : undefined}
        />
        {isPicking && <span className={styles.mark}>{isPicked && <Check />}</span>}
        {children}
      </CardFrame>
    </div>
  );
});

/** The card around the buttons has a tap of its own. */
const staysHere = (event: SyntheticEvent) => event.stopPropagation();

interface CardActionProps {
  kind: 'note' | 'analysis' | 'delete';
  icon: ReactNode;
  onTap: () => void;
  children: string;
}

/** A button below a card. It is a plain one, because those of the theme take a third of the time that a row needs. */
export const CardAction = ({ kind, icon, onTap, children }: CardActionProps) => (
  <button type="button" className={styles[kind]} onClick={onTap}>
    {icon}
    {children}
  </button>
);

/** Opens the note that the card was made from. */
export const NoteButton = ({ card }: { card: FlashcardModel }) => (
  <CardAction
    kind="note"
    icon={<StickyNote2Outlined />}
    onTap={() => navigator.toNamed('/note', { arguments: { noteId: card.noteId } })}
  >
    查看笔记
  </CardAction>
);
