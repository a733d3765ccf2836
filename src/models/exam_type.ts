/** In this order: stored is the place in it. */
export enum ExamType {
  practice = 'practice',
  classTest = 'classTest',
  weeklyTest = 'weeklyTest',
  monthlyTest = 'monthlyTest',
  midtermExam = 'midtermExam',
  finalExam = 'finalExam',
}

const labels: Readonly<Record<ExamType, string>> = {
  practice: '练习',
  classTest: '随堂考',
  weeklyTest: '周考',
  monthlyTest: '月考',
  midtermExam: '期中考',
  finalExam: '期末考',
};

export const ExamTypes = {
  all: Object.values(ExamType),

  label: (type: ExamType): string => labels[type],

  /** The type of this label; any other text is a practice. */
  fromString: (text: string): ExamType => ExamTypes.all.find((type) => labels[type] === text) ?? ExamType.practice,

  /** What a row holds: the place, or a label. A place beyond the ends means the nearest. */
  fromStored(value: unknown): ExamType {
    if (typeof value === 'string') return ExamTypes.fromString(value);
    if (!Number.isInteger(value)) return ExamType.practice;
    const place = Math.min(Math.max(value as number, 0), ExamTypes.all.length - 1);
    return ExamTypes.all[place]!;
  },
};
