import { photoCardPrompt } from '@/ai/prompts/photo_card_prompt';
import { StudentLogin } from '@/ai/student_login';
import { firstTap } from '@/base/first_tap';
import { navigator, type PageHandle } from '@/core/navigator';
import { offerPatiently } from '@/core/patient_offer';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { askAboutPhoto, type PhotoQuestion, reopenPhotoAnswer } from '@/modules/ai_sheets/ask_about_photo';
import { keepPhoto } from '@/modules/ai_sheets/kept_photo';
import { isPageFree } from '@/modules/ai_sheets/offer_action';
import { photoAnswers } from '@/modules/ai_sheets/unsaved_answers';
import { AppLifecycle } from '@/platform/app_lifecycle';
import type { PhotoSource } from '@/platform/photo_picker';
import { FlashcardManagerController } from './flashcard_manager_controller';
import { isPreviewOpen, openPreview, openWaitingPage, showSavedCards } from './flashcard_pages';
import { chooseCardTypes } from './flashcard_type_select_sheet';
import { readPhotoCards } from './photo_card_text';
import {
  asUnsaved,
  cardsLeftIn,
  hasUnsavedCards,
  joinUnsavedCards,
  newUnsavedCards,
  type UnsavedCards,
} from './unsaved_cards';

const atBottom = { position: 'bottom', duration: 2000 } as const;
const photoAnswerSheet = {
  title: '题卡生成',
  statusText: '正在分析内容...',
  completedStatusText: '分析完成',
  buttonText: '生成题卡',
  emptyResultText: '无法解析图像内容，请检查图像清晰度或尝试使用其他图片。',
  timeoutText: '连接服务器超时，请检查网络连接后重试。',
  errorPrefix: '解析图像时出错',
};

/** Leads the student from a note to its flashcards. */
export class FlashcardFlow {
  static readonly #starting = firstTap();
  /** Where the student waits for cards that are being written, by what they are about. */
  static readonly #running = new Map<string, { waiting: PageHandle }>();

  /**
   * Cards about the passage or the whole note. Done when the kinds can be chosen, or the student isn't signed in. Cards
   * that are being written already are waited for, instead of being asked for twice.
   */
  static start(noteId: number, selectedText?: string): Promise<void> {
    return FlashcardFlow.#chooseTypes(noteId, selectedText);
  }

  static async viewCards(noteId: number): Promise<void> {
    const hasCards = await showSavedCards(new FlashcardManagerController(noteId));
    if (!hasCards) await FlashcardFlow.#chooseTypes(noteId);
  }

  /** Those that were made and neither stored nor given up. */
  static async viewUnsavedCards(noteId: number): Promise<void> {
    const unsaved = joinUnsavedCards(noteId);
    openPreview(new FlashcardManagerController(noteId), cardsLeftIn(unsaved), { unsaved });
  }

  /** Those that are in the mistake book. */
  static async viewMistakeCards(noteId: number): Promise<void> {
    await showSavedCards(new FlashcardManagerController(noteId), {
      title: '我的错题',
      accepts: ({ isInMistakeBook }) => isInMistakeBook,
      noneText: '当前笔记暂无错题记录',
      failure: '加载错题失败',
    });
  }

  /** Cards about a photo. Done when the photo is chosen or the student has backed out. */
  static async handleImageCapture(source: PhotoSource, noteId: number): Promise<void> {
    const subject = await new FlashcardManagerController(noteId).findSubject();
    await askAboutPhoto(source, photoQuestion(noteId, subject?.name));
  }

  /** The menu entries of the photos that no cards were made of yet. */
  static unsavedAnswers(noteId: number) {
    return photoAnswers.menuItems(placeOf(noteId), async (answer) => reopenPhotoAnswer(photoQuestion(noteId), answer));
  }

  static async #chooseTypes(noteId: number, passage?: string, refused?: UnsavedCards): Promise<void> {
    const running = FlashcardFlow.#running.get(keyOf(noteId, passage));
    if (running) {
      if (navigator.topPage === running.waiting) return;
      // It may lie below other pages.
      running.waiting.close();
      running.waiting = waitForNewCards();
      return;
    }
    await FlashcardFlow.#starting(async () => {
      if (!(await registry.find(StudentLogin).checkPermission(true))) return;
      const sheet = chooseCardTypes(passage);
      void sheet.result.then((types) => types && FlashcardFlow.#generate(noteId, types, passage, refused));
    });
  }

  /** The new cards take the place of the refused ones. */
  static async #generate(
    noteId: number,
    types: readonly FlashcardType[],
    passage?: string,
    refused?: UnsavedCards,
  ): Promise<void> {
    const manager = new FlashcardManagerController(noteId);
    const key = keyOf(noteId, passage);
    const request = { waiting: waitForNewCards() };
    FlashcardFlow.#running.set(key, request);
    let isWhole = true;
    const onBrokenOff = () => {
      isWhole = false;
    };
    try {
      const { cards, unread } = await manager
        .generateCards(types, passage, onBrokenOff)
        .finally(() => FlashcardFlow.#running.delete(key));
      const { waiting } = request;
      const isEmpty = cards.length === 0;
      // Whoever still waits is told what was sent.
      if (isEmpty && (unread === 0 || !waiting.isOpen)) {
        waiting.close();
        navigator.snackbar('生成失败', '无法生成题卡，请稍后再试', { ...atBottom, tone: 'error' });
        return;
      }
      if (!isEmpty) refused?.end();
      if (!waiting.isOpen) {
        // Who didn't wait finds them among the unsaved ones.
        const left = newUnsavedCards(noteId);
        left.keepNow(asUnsaved(cards, unread));
        if (!(await manager.hasNote())) {
          left.end();
          return;
        }
        if (await offerNewCards(noteId, cards.length)) await FlashcardFlow.viewUnsavedCards(noteId);
        return;
      }
      const onRegenerate = (cards: UnsavedCards) =>
        void FlashcardFlow.#chooseTypes(noteId, passage, isEmpty ? refused : cards);
      openPreview(manager, { cards, unread }, { onRegenerate, replace: waiting });
      if (!isWhole) navigator.snackbar('提示', '回答不完整，已保留收到的部分', { position: 'bottom', tone: 'warning' });
    } catch (error) {
      request.waiting.close();
      tellFailure('生成失败', '发生错误: ', error, atBottom);
    }
  }
}

const keyOf = (noteId: number, passage = '') => `${noteId}/${passage}`;

const waitForNewCards = () => openWaitingPage('题卡生成中', { isGenerating: true });

/** Tells whoever has left that the cards are there, as soon as this lies over nothing. */
const offerNewCards = (noteId: number, count: number) =>
  offerPatiently(`${count} 道题卡已生成`, {
    label: '查看',
    isFree: () => registry.find(AppLifecycle).isInForeground && !isPreviewOpen() && isPageFree(),
    isOver: () => !hasUnsavedCards(noteId) || !navigator.topPage,
  });

const placeOf = (noteId: number) => `note/${noteId}/cards/`;

function photoQuestion(noteId: number, initialSubject?: string): PhotoQuestion {
  const manager = new FlashcardManagerController(noteId);
  return {
    mode: 'solve',
    noteId,
    place: placeOf(noteId),
    reopen: (answer) => reopenPhotoAnswer(photoQuestion(noteId), answer),
    crop: { title: '生成题卡', initialAspect: 16 / 9, grid: 5, frameWidth: 10, hasControls: false },
    imageSheet: {
      title: '扫描题目',
      confirmText: '开始扫描题目',
      showPromptInput: false,
      initialSubject,
      readOnlyImages: true,
    },
    prompt: () => photoCardPrompt,
    answerSheet: photoAnswerSheet,
    onConfirm: (answer, [photo], _draft, isComplete) => previewPhotoCards(manager, answer, photo, isComplete),
  };
}

/** False leaves the answer on the screen, so that the student can have it completed. */
async function previewPhotoCards(
  manager: FlashcardManagerController,
  answer: string,
  photo: string | undefined,
  isComplete: boolean,
): Promise<boolean> {
  try {
    const { cards: texts, unread } = readPhotoCards(answer, { isComplete });
    if (texts.length === 0) {
      const message = '未能从内容中提取到有效题卡，请尝试使用更清晰的图片或不同的内容';
      navigator.snackbar('提取题卡失败', message, { position: 'bottom', tone: 'error' });
      return false;
    }
    const { noteId } = manager;
    const imagePath = photo && (await keepPhoto(photo, 'flashcard_images', noteId));
    const card = { type: FlashcardType.manualEntry, noteId, imagePath, isAutoGenerated: true };
    const cards = texts.map((text) => new FlashcardModel({ ...card, ...text }));
    openPreview(manager, { cards, unread });
    return true;
  } catch (error) {
    tellFailure('处理失败', '解析题卡内容时出错: ', error, { position: 'bottom' });
    return false;
  }
}
