/*
 * Checks how selected words find their component and how local offsets become places in the whole
 * text.
 */
import { expect, test } from 'vitest';
import { PositionMappingService } from './position_mapping_service';

test('a selected text finds its component as Markdown, as it is read, or by most of its characters', () => {
  const positions = new PositionMappingService();
  positions.registerComponent('first', '设**数列**的和', 10);
  positions.registerComponent('second', '**数列**', 30);
  positions.registerComponent('third', 'abcxyz', 50);
  // The second component holds these words too; the one registered first wins.
  expect(positions.findComponentByText('数列')).toBe('first');
  expect(positions.findComponentByText('设数列')).toBe('first');
  expect(positions.findComponentByText('abc12')).toBe('third');
  // Two shared characters of four are only half; more is needed.
  expect(positions.findComponentByText('ab12')).toBeNull();
  // Repeats count once, so one of four.
  expect(positions.findComponentByText('aaaa')).toBeNull();
  expect(positions.validateComponent('first', '数列的和')).toBe(true);
  expect(positions.validateComponent('second', '的')).toBe(false);
  expect(positions.getGlobalPosition('second', 6)).toBe(36);
});
