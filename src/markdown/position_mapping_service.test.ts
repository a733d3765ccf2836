/*
 * Checks how component offsets become text offsets, which component holds an offset, and which one
 * a selected text belongs to. One service is shared, set up anew before each test with a paragraph
 * and a bold part lying inside it.
 */
import { beforeEach, expect, test } from 'vitest';
import { PositionMappingService } from './position_mapping_service';

const positions = new PositionMappingService();
beforeEach(() => {
  positions.initialize();
  positions.registerComponent('paragraph', '设**数列**的和', 10);
  positions.registerComponent('bold', '**数列**', 11);
});

test('offsets of a component become offsets of the text', () => {
  expect(positions.getGlobalPosition('bold', 2)).toBe(13);
  // An offset equal to the component's length still counts: 11 + 6 = 17.
  expect(positions.getGlobalPosition('bold', 6)).toBe(17);
  expect(positions.getGlobalPosition('none', 0)).toBeNull();
  // Both components cover 12; the one registered first is the answer. The paragraph has 9
  // characters, so 19 is already past it.
  expect(positions.findComponentIdByGlobalPosition(12)).toBe('paragraph');
  expect(positions.findComponentIdByGlobalPosition(19)).toBeNull();
});

test('a selected text finds its component as Markdown, as it is read, or by most of its characters', () => {
  positions.registerComponent('other', 'abcxyz', 30);
  // Registering a known id again replaces its source but keeps its position in the order.
  positions.registerComponent('paragraph', '设**数列**的积', 10);
  expect(positions.getRegisteredComponentIds()).toEqual(['paragraph', 'bold', 'other']);
  expect(positions.findComponentByText('数列')).toBe('paragraph');
  expect(positions.findComponentByText('设数列')).toBe('paragraph');
  // Three of five characters occur in 'abcxyz', which is enough; two of four in the next line are
  // not.
  expect(positions.findComponentByText('abc12')).toBe('other');
  expect(positions.findComponentByText('ab12')).toBeNull();
  expect(positions.findComponentByText('aaaa')).toBeNull();
  expect(positions.findComponentByText('')).toBeNull();
  expect(positions.validateComponent('paragraph', '数列的积')).toBe(true);
  expect(positions.validateComponent('bold', '的')).toBe(false);
});
