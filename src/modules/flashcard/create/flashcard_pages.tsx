import { observer } from 'mobx-react-lite';
import { navigator, type PageHandle } from '@/core/navigator';
import { tellFailure } from '@/core/tell_failure';
import type { FlashcardModel } from '@/models/flashcard_model';
import type { GeneratedCards } from '@/models/flashcard_parser_util';
import { openSolutionAnalysis } from '../cards/solution_analysis';
import { openFlashcardTest } from '../test/open_test';
import type { FlashcardManagerController } from './flashcard_manager_controller';
import { FlashcardPreviewController } from './flashcard_preview_controller';
import { FlashcardPreviewPage, FlashcardWaitingPage } from './flashcard_preview_page';
import type { UnsavedCards } from './unsaved_cards';

const previewName = 'FlashcardPreviewPage';
const atBottom = { position: 'bottom', duration: 2000 } as const;

/** Stands for the cards until they are there. The student may leave it, and then nothing takes its place. */
export function openWaitingPage(title: string, { isGenerating }: { isGenerating?: boolean } = {}): PageHandle {
  const view = () => <FlashcardWaitingPage title={title} isGenerating={isGenerating} />;
  return navigator.to({ view }, { name: 'FlashcardWaitingPage', transition: 'slide-left', duration: 300 });
}

/** Observable. */
export const isPreviewOpen = (): boolean =>
  navigator.entries.some((entry) => entry.kind === 'page' && entry.name === previewName && entry.isOpen);

interface PreviewOptions {
  /** For cards about a text. It gets the refused ones, which last until there are others. */
  onRegenerate?: (refused: UnsavedCards) => void;
  /** For cards that were left unsaved. */
  unsaved?: UnsavedCards;
  replace?: PageHandle;
}

/** Shows new cards, which are stored only when the student says so. */
export function openPreview(
  manager: FlashcardManagerController,
  cards: GeneratedCards,
  { onRegenerate, unsaved, replace }: PreviewOptions = {},
): void {
  const controller = new FlashcardPreviewController(cards, manager, unsaved);
  const save = async () => {
    const isSaved = await controller.save();
    if (isSaved && page.isOpen) await showSavedCards(manager, { onDeleted: (id) => controller.forget(id) });
  };
  const regenerate = () => {
    page.close();
    onRegenerate!(controller.draft);
  };
  const title = unsaved || onRegenerate ? '题卡预览' : 'OCR题卡预览';
  const view = observer(() => (
    <FlashcardPreviewPage
      title={unsaved && !controller.isSaved ? '未保存的题卡' : title}
      controller={controller}
      onSave={save}
      onRegenerate={onRegenerate && regenerate}
      onGiveUp={unsaved && (() => page.close())}
    />
  ));
  const transition = replace ? 'fade' : 'slide-left';
  const page = navigator.to({ view }, { name: previewName, replace, transition, duration: 300 });
}

interface SavedCardsOptions {
  title?: string;
  /** Which of the note's cards are shown. */
  accepts?: (card: FlashcardModel) => boolean;
  /** Said when there are none. Usually the kinds are chosen next, in a sheet that the message must not cover. */
  noneText?: string;
  /** Begins what is said when they can't be read. */
  failure?: string;
  onDeleted?: (id: number) => void;
}

/** Opens the note's cards. False when there are none, which the student is told and still waits for. */
export async function showSavedCards(
  manager: FlashcardManagerController,
  options: SavedCardsOptions = {},
): Promise<boolean> {
  const { title = '我的题卡', accepts = () => true, onDeleted } = options;
  const { noneText, failure = '加载题卡失败' } = options;
  const waiting = openWaitingPage('正在加载题卡...');
  try {
    const [saved, { FlashcardDetailPage }] = await Promise.all([
      manager.loadSavedCards(),
      import('../cards/flashcard_detail_page'),
    ]);
    const cards = saved.filter(accepts);
    const { isOpen } = waiting;
    if (cards.length === 0) {
      waiting.close();
      if (noneText) navigator.snackbar('提示', noneText, atBottom);
      else navigator.snackbar('提示', '尚未为这个笔记生成题卡，请先点击生成');
      return !isOpen;
    }
    if (!isOpen) return true;
    const { noteId } = manager;
    const view = () => (
      <FlashcardDetailPage
        cards={cards}
        title={title}
        allowDelete
        onDelete={async (id) => {
          const isDeleted = await manager.deleteCard(id);
          if (isDeleted) onDeleted?.(id);
          return isDeleted;
        }}
        onSolutionAnalysis={openSolutionAnalysis}
        onStartTest={(current) => openFlashcardTest({ cards: current, noteId })}
      />
    );
    navigator.to({ view }, { name: 'FlashcardDetailPage', replace: waiting, duration: 300 });
  } catch (error) {
    waiting.close();
    tellFailure('生成失败', `${failure}: `, error, atBottom);
  }
  return true;
}
