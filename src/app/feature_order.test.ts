/*
 * Compares sorted names, so a missing folder, a leftover name or one listed twice fails.
 */
import { readdirSync } from 'node:fs';
import { expect, test } from 'vitest';
import { featureOrder } from './feature_order';

test('every feature has its place, without which it would neither start nor have import rules', () => {
  expect(featureOrder.flat().toSorted()).toEqual(readdirSync('src/modules').toSorted());
});
