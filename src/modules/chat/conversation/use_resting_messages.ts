import { type RefObject, useLayoutEffect } from 'react';
import type { ChatMessage } from '@/models/chat_message';

/**
 * While an answer grows, the messages off the screen are not drawn: each frame would go through all their formulas. They
 * keep the height that they have when it begins, so nothing moves; messages that are loaded later are drawn as always.
 */
export function useRestingMessages(list: RefObject<HTMLElement | null>, answering: ChatMessage | null): void {
  useLayoutEffect(() => {
    if (!answering) return;
    const messages = [...list.current!.querySelectorAll<HTMLElement>(':scope > article:not([aria-busy="true"])')];
    // All are measured before the first one rests: the browser lays them out once.
    const heights = messages.map(contentHeight);
    for (const [index, { style }] of messages.entries()) {
      style.contentVisibility = 'auto';
      style.containIntrinsicHeight = `auto ${heights[index]}px`;
    }
    return () => {
      for (const { style } of messages) {
        style.contentVisibility = '';
        style.containIntrinsicHeight = '';
      }
    };
  }, [list, answering]);
}

function contentHeight(element: HTMLElement): number {
  const { paddingTop, paddingBottom } = getComputedStyle(element);
  return element.getBoundingClientRect().height - Number.parseFloat(paddingTop) - Number.parseFloat(paddingBottom);
}
