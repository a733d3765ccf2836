import { getSubjectSpecificFormattedQuestion, questionBuilders } from '@/ai/question_builders';
import { generalMenu, reviewMenu, subjectMenus } from './subject_question_menus';
import { menuItems, type QuestionMenuItem } from './subject_question_templates';

/** What the model is asked with an entry of the menu. An empty passage stands for the whole note. */
export function wordQuestion(item: QuestionMenuItem, passage: string, subject: string | null): string {
  const { template, wording = template, needsInput } = item;
  if (wording === 'general' || needsInput) return questionBuilders[template](passage);
  return getSubjectSpecificFormattedQuestion(wording, passage, subject);
}

interface AskedQuestion {
  /** What the student reads of the question. */
  text: string;
  /** Empty when it was about the whole note. */
  passage: string;
}

/** Reads a stored question. A ready-made one is stored as the model got it, with all that it was told to write. */
export function readQuestion(question: string): AskedQuestion {
  for (const { title, pieces } of knownQuestions()) {
    const passage = passageBetween(pieces, question);
    if (passage !== null) return { text: passage ? `${title}：${passage}` : title, passage };
  }
  const [lead, end] = questionBuilders.freetalk(gap).split(gap) as [string, string];
  const passageEnd = question.startsWith(lead) ? question.indexOf(end, lead.length + 1) : -1;
  return { text: question, passage: passageEnd < 0 ? '' : question.slice(lead.length, passageEnd) };
}

interface KnownQuestion {
  title: string;
  /** The words around each place of the passage. */
  pieces: readonly string[];
}

const gap = '\u0000';
let known: KnownQuestion[] | undefined;

/** The general menu comes first: where a subject has no words of its own, it takes the general ones. */
function knownQuestions(): readonly KnownQuestion[] {
  known ??= [[null, generalMenu] as const, ['复习', reviewMenu] as const, ...subjectMenus].flatMap(([subject, menu]) =>
    ['', gap].flatMap((passage) =>
      menuItems(menu, passage !== '')
        .filter(({ needsInput }) => !needsInput)
        .map((item) => ({ title: item.title, pieces: wordQuestion(item, passage, subject).split(gap) })),
    ),
  );
  return known;
}

/** What stands between the pieces, the same in each place; null when the text is another one. */
function passageBetween(pieces: readonly string[], text: string): string | null {
  const [first] = pieces;
  if (!text.startsWith(first!)) return null;
  const places = pieces.length - 1;
  const length = places && (text.length - pieces.join('').length) / places;
  const passage = text.slice(first!.length, first!.length + length);
  return pieces.join(passage) === text ? passage : null;
}
