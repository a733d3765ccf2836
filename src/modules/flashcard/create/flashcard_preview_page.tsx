/*
 * Draws freshly made cards grouped by kind, and the placeholder shown until they arrive. The pages
 * hold no state of their own: the observer components read cards, groups and saving state from the
 * preview controller and render again when these change. Saving, regenerating and giving up go out
 * through callbacks from whoever opened the page, while removing a card goes straight to the
 * controller, which shrinks the list and so redraws both the sections and the summary.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import { Fragment } from 'react';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { AppPage } from '@/widgets/app_page';
import { confirm } from '@/widgets/dialogs';
import { LeftNotice } from '@/widgets/draft_notice';
import { EmptyState } from '@/widgets/empty_state';
import type { CardKind } from '../card_kinds';
import { CardPhoto } from '../card_photo';
import { CardView } from '../card_view';
import type { FlashcardPreviewController } from './flashcard_preview_controller';
import styles from './flashcard_preview_page.module.css';
import { FlashcardPreviewSkeleton } from './flashcard_preview_skeleton';

interface FlashcardPreviewPageProps {
  title: string;
  controller: FlashcardPreviewController;
  onSave: () => void;
  /**
   * Left out for photo cards and for reopened unsaved ones, and the button is then missing.
   */
  onRegenerate?: () => void;
  /**
   * Its presence also makes the notice about the draft appear below the title.
   */
  onGiveUp?: () => void;
}

/** New cards, of which the student throws out what is no good. */
export const FlashcardPreviewPage = observer((props: FlashcardPreviewPageProps) => {
  const { title, controller, onSave, onRegenerate, onGiveUp } = props;
  const { cards, groups, isSaving } = controller;
  // Stays true once all cards are stored: saving again then stores nothing, but still succeeds and
  // lets the opener show the saved cards. With the last card removed there is nothing to save.
  const canSave = cards.length > 0 && !isSaving;
  return (
    <AppPage
      title={title}
      below={onGiveUp && <LeftNotice draft={controller.draft} onGiveUp={onGiveUp} />}
      footer={
        <footer className={styles.footer}>
          {onRegenerate && (
            <Button size="large" className={styles.second} disabled={isSaving} onClick={onRegenerate}>
              重新生成
            </Button>
          )}
          <Button variant="contained" size="large" disabled={!canSave} onClick={onSave}>
            保存
          </Button>
        </footer>
      }
    >
      {cards.length === 0 ? (
        <EmptyState title="没有生成任何题卡" text={controller.unreadText} />
      ) : (
        <div className={styles.cards}>
          <Summary controller={controller} />
          {groups.map(({ kind, cards: sameKind }) => (
            <section key={kind.type} className={styles.section}>
              <h2 className={styles.heading} style={{ color: kind.color }}>
                <kind.Icon fontSize="small" />
                {kind.name} ({sameKind.length})
              </h2>
              {sameKind.map((card, index) => (
                <CardView
                  // biome-ignore lint/suspicious/noArrayIndexKey: new cards have no id, and no state of their own
                  key={index}
                  card={card}
                  number={index + 1}
                  picture={<CardPhoto card={card} errorText="图片无法加载" />}
                  actions={<RemoveButton card={card} controller={controller} />}
                />
              ))}
            </section>
          ))}
        </div>
      )}
    </AppPage>
  );
});

/** The page while the cards are on their way. Only the model takes so long that it is named below. */
export function FlashcardWaitingPage({ title, isGenerating }: { title: string; isGenerating?: boolean }) {
  // The button only shows progress and can't be pressed. Without isGenerating, as when saved cards
  // are loaded, there is no footer.
  return (
    <AppPage
      title={title}
      footer={
        isGenerating && (
          <footer className={styles.footer}>
            <Button
              size="large"
              className={styles.second}
              disabled
              startIcon={<CircularProgress size={18} color="inherit" />}
            >
              题卡生成中...
            </Button>
          </footer>
        )
      }
    >
      <FlashcardPreviewSkeleton />
    </AppPage>
  );
}

const countColor = ({ type, color }: CardKind) =>
  type === FlashcardType.manualEntry ? 'light-dark(#b45309, #ffb74d)' : color;

/**
 * The total follows removals, but the unread text is fixed when the controller is made. With 4
 * cards and 1 unread it speaks of 1 out of 5, and still does after a removal brings the total down
 * to 3.
 */
const Summary = observer(({ controller }: { controller: FlashcardPreviewController }) => (
  <p className={styles.summary}>
    共 <strong>{controller.cards.length}</strong> 道题<i>|</i>
    {controller.groups.map(({ kind, cards: sameKind }) => (
      <Fragment key={kind.type}>
        <span>
          {kind.name.replace('题', '')} <strong style={{ color: countColor(kind) }}>{sameKind.length}</strong>
        </span>{' '}
      </Fragment>
    ))}
    {controller.unreadText && <em>{controller.unreadText}</em>}
  </p>
));

/**
 * Takes the card object itself, because the controller finds cards by identity and new ones have
 * no id yet.
 */
function RemoveButton({ card, controller }: { card: FlashcardModel; controller: FlashcardPreviewController }) {
  const remove = async () => {
    const isSure = await confirm({
      title: '确认删除',
      text: '确定要删除这张题卡吗？此操作不可撤销。',
      confirmLabel: '删除',
      isDangerous: true,
    });
    // During a save this waits until the save has ended, so that a card stored meanwhile is
    // deleted from the store too. The controller reports success or failure itself, and a card
    // that can't be deleted stays in the list.
    if (isSure) await controller.remove(card);
  };
  return (
    <Button size="small" color="inherit" startIcon={<DeleteOutlined />} className={styles.remove} onClick={remove}>
      删除
    </Button>
  );
}
