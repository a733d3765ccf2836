const questions = [
  '如何提高英语口语水平？',
  '有什么高效的记忆方法？',
  '怎样制定科学的学习计划？',
  '如何克服学习拖延症？',
  '数学学习有什么好方法？',
  '如何提高阅读理解能力？',
  '写作技巧有哪些建议？',
  '如何培养良好的学习习惯？',
  '考试前如何有效复习？',
  '如何提高学习专注力？',
];

let drawn: readonly string[] | null = null;

/** Three questions to begin a conversation with, the same until `drawAnew`. */
export function welcomeSuggestions(): readonly string[] {
  if (!drawn) {
    const left = [...questions];
    drawn = [1, 2, 3].map(() => left.splice(Math.floor(Math.random() * left.length), 1)[0]!);
  }
  return drawn;
}

export function drawAnew(): void {
  drawn = null;
}
