/*
 * Shows either the app's chat or a bare Markdown view, chosen by the query, and gives both the
 * same two functions on `window` for a benchmark to call. For the chat, the registry is filled
 * with a browser database, in-memory platform abilities and stubs, and the model's gateway is
 * replaced by a stream that `growAnswer` writes to. `openChat` comes first: it sets the history
 * and opens the page whose conversation `growAnswer` then looks up. The bare view has no
 * conversation and draws its growing text again for each piece.
 */
import { when } from 'mobx';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import type { DashScopeService } from '@/ai/dash_scope_service';
import { QwenProvider } from '@/ai/qwen_provider';
import { EventService } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { registry, type ServiceKey } from '@/core/registry';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { ChatMessage, MessageOrigin } from '@/models/chat_message';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { DatabaseFactory } from '@/platform/database/database';
import { memoryPlatform } from '@/platform/memory_platform';
import { NavigatorView } from '@/widgets/navigation/navigator_view';
import { AppTheme } from '@/widgets/theme/app_theme';

declare global {
  interface Window {
    /** Opens the chat with these messages; the bare view has none. */
    openChat(texts: string[]): Promise<void>;
    /** Lets the answer go on, a piece in each frame, until all of them are drawn. */
    growAnswer(pieces: readonly string[], isLast: boolean): Promise<void>;
  }
}

/**
 * A timeout set inside a frame callback runs after that callback has returned, which gives the
 * browser the chance to lay out and paint the frame before the caller goes on.
 */
const nextFrame = () => new Promise<unknown>((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
const host = document.body.appendChild(document.createElement('div'));
const root = createRoot(host);

async function prepareChat(): Promise<void> {
  const [{ StudentLogin }, { PreferencesController }] = await Promise.all([
    import('@/ai/student_login'),
    import('@/core/preferences_controller'),
  ]);
  const [{ FocusAssistantController }, { ChatConversation }, { page: chatPage }] = await Promise.all([
    import('@/modules/focus/focus_assistant_controller'),
    import('@/modules/chat/conversation/chat_conversation'),
    import('@/modules/chat/chat_page'),
  ]);
  // One stream serves the whole page, so it carries a single answer: after `growAnswer` has closed
  // it, further pieces are refused.
  const { readable, writable } = new TransformStream<string, string>();
  const answer = writable.getWriter();
  const gateway = {
    generateText: async () => '摘要',
    generateTextStream: () => readable,
  };
  // The cast lets a stub offer only some members. The compiler won't notice if the chat begins to
  // use another one; it is then undefined at run time.
  const put = <T,>(key: ServiceKey<T>, part: Partial<T>) => registry.put(key, part as T, { permanent: true });
  for (const [key, ability] of memoryPlatform()) registry.put(key, ability, { permanent: true });
  const provider = new QwenProvider(gateway as unknown as DashScopeService);
  put(DatabaseFactory, new BrowserDatabaseFactory());
  put(EventService, new EventService());
  put(PreferencesController, new PreferencesController());
  put(QwenProvider, provider);
  put(StudentLogin, { checkPermission: async () => true });
  put(FocusAssistantController, { hasTimeLeft: false });
  root.render(
    <AppTheme mode="light">
      <NavigatorView />
    </AppTheme>,
  );

  window.openChat = async (texts) => {
    provider.history = texts.map((text, index) =>
      index % 2 === 0
        ? ChatMessage.user(text, [])
        : new ChatMessage({ ...ChatMessage.llm(), origin: MessageOrigin.llm, text }),
    );
    navigator.to(chatPage);
    // The first `article` counts as the sign that the chat is drawn. Without one this loop goes on
    // for ever.
    while (!host.querySelector('article')) await nextFrame();
  };
  window.growAnswer = async (pieces, isLast) => {
    const conversation = registry.find(ChatConversation);
    // Later calls find the answer still under way and add to it. `send` isn't awaited, because the
    // pieces that it needs are written only below.
    if (!conversation.answering) void conversation.send('请讲一讲', []);
    for (const piece of pieces) {
      // With the stream's default limits a write settles only when the reading end asks for data,
      // so the question must have been sent before this.
      await answer.write(piece);
      await nextFrame();
    }
    if (!isLast) return;
    await answer.close();
    // Closing the stream is not yet the end of the answer: the conversation still has to take note
    // of it, and one more frame shows the finished state.
    await when(() => conversation.answering === null);
    await nextFrame();
  };
}

function prepareBareView(): void {
  // As in the chat, the end stays in sight: what nobody sees is not drawn and costs little.
  Object.assign(host.style, { height: '100vh', overflow: 'auto', background: '#fff' });
  window.openChat = async () => {};
  let text = '';
  window.growAnswer = async (pieces) => {
    for (const piece of pieces) {
      text += piece;
      // Without `flushSync` React could put off the rendering, and the height read below would be
      // that of the text before this piece.
      flushSync(() => root.render(MarkdownStyleProvider.buildQuestionAnswerMarkdown(text, { isGrowing: true })));
      host.scrollTop = host.scrollHeight;
      await nextFrame();
    }
  };
}

if (location.search === '?bare') prepareBareView();
else await prepareChat();
