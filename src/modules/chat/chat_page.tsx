/*
 * Frames the conversation as a page, with the learning journey and the focus menu in its action
 * bar. Two effects run once it is mounted: one shows the floating timer unless the page's
 * arguments decline it, the other loads the formula renderer ahead of the first answer.
 */
import Timeline from '@mui/icons-material/Timeline';
import IconButton from '@mui/material/IconButton';
import { useEffect } from 'react';
import { log } from '@/base/log';
import { navigator, type PageDefinition } from '@/core/navigator';
import { FocusAssistantMenu } from '@/modules/focus/focus_assistant_menu';
import { FloatingFocusTimer } from '@/modules/focus/timer/floating_focus_timer';
import { AppPage } from '@/widgets/app_page';
import { loadFormulaRenderer } from '@/widgets/katex/formula';
import { usePage } from '@/widgets/navigation/page_context';
import styles from './chat_page.module.css';
import { LlmChatView } from './conversation/llm_chat_view';

function ChatPage() {
  // The arguments may be missing altogether, and so may the flag in them: in both cases the timer
  // shows.
  const { showFloatingTimer = true } = usePage<'/chat'>().arguments ?? {};
  useEffect(() => {
    if (showFloatingTimer) FloatingFocusTimer.show();
  }, [showFloatingTimer]);
  // An answer should not begin with the source of its first formula.
  useEffect(() => {
    // A failed load is only logged, so the chat itself goes on without it.
    loadFormulaRenderer().catch((error) => log('⚠️ 公式组件加载失败: ', error));
  }, []);
  return (
    <AppPage
      isFixed
      className={styles.page}
      title="AI陪读"
      actions={
        <>
          <IconButton color="inherit" aria-label="学习足迹" title="学习足迹" onClick={openJourney}>
            <Timeline />
          </IconButton>
          <FocusAssistantMenu />
        </>
      }
    >
      <LlmChatView />
    </AppPage>
  );
}

/**
 * The journey's module is imported on the tap, not when the chat opens.
 */
const openJourney = () =>
  navigator.to(
    async () => {
      const { page } = await import('./journey/learning_journey_page');
      return page;
    },
    { name: 'LearningJourneyPage' },
  );

export const page: PageDefinition = { view: ChatPage };
