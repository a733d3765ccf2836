/*
 * Walks a selection over a single message through both ways into the mode and both ways out of it,
 * reading mode and pick together after each step.
 */
import { expect, test } from 'vitest';
import { ChatMessage } from '@/models/chat_message';
import { MessageSelectionController } from './message_selection_controller';

test('the mode begins with nothing picked and ends with the last picked message', () => {
  const message = ChatMessage.user('问题', []);
  const selection = new MessageSelectionController(() => [message]);
  const state = () => [selection.selectionMode, selection.isSelected(message)];
  selection.toggleSelectionMode();
  expect(state()).toEqual([true, false]);
  selection.toggleMessageSelection(message);
  expect(state()).toEqual([true, true]);
  selection.toggleMessageSelection(message);
  expect(state()).toEqual([false, false]);

  // Entering twice with the same message must not unpick it, as a plain toggle would.
  selection.enterSelectionModeWithMessage(message);
  selection.enterSelectionModeWithMessage(message);
  expect(state()).toEqual([true, true]);
  selection.toggleSelectionMode();
  expect(state()).toEqual([false, false]);
});
