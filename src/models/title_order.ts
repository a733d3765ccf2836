/** Chinese by pinyin, numbers by their value. */
const collator = new Intl.Collator('zh-CN-u-co-pinyin', { numeric: true, ignorePunctuation: true });

/** The model begins most titles with an emoji, which tells nothing of their place. The numbers of "2.1" stay two. */
const withoutSigns = (title: string) => title.replace(/[^\p{L}\p{N}]+/gu, ' ').trim();

/** As a student looks for a title in a list. Equal ones keep the order in which they are given. */
export function inTitleOrder<T extends { readonly title: string }>(items: readonly T[]): T[] {
  const entries = items.map((item) => ({ item, words: withoutSigns(item.title) }));
  return entries.sort((a, b) => collator.compare(a.words, b.words)).map(({ item }) => item);
}
