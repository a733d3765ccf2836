/**
 * The features from the bottom up: one may import those of earlier lines, and they start in this order. A new feature
 * is named here and nowhere else; the import rules in `biome.json` follow with `npm test`.
 */
export const featureOrder: readonly (readonly string[])[] = [
  ['focus', 'countdown', 'about'],
  ['tools'],
  ['account'],
  ['statistics', 'ai_sheets'],
  ['flashcard'],
  ['supplement'],
  ['review'],
  ['note'],
  ['chat', 'study_room'],
];
