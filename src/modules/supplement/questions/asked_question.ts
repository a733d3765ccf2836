import { getSubjectSpecificFormattedQuestion, questionBuilders } from '@/ai/question_builders';
import { labelledMarkdown } from '@/markdown_text/labelled_markdown';
import { typedToMarkdown } from '@/markdown_text/typed_text';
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
  /** The student's own words, with which the text ends; empty when it is a ready-made one. */
  wish: string;
}

/** Reads a stored question. A ready-made one is stored as the model got it, with all that it was told to write. */
export function readQuestion(question: string): AskedQuestion {
  for (const { title, pieces } of knownQuestions()) {
    const passage = passageBetween(pieces, question);
    if (passage !== null) return { text: passage ? labelledMarkdown(`${title}：`, passage) : title, passage, wish: '' };
  }
  const [lead, end] = questionBuilders.freetalk(gap).split(gap) as [string, string];
  const parts = question.startsWith(lead) ? splitAtPassage(end, question.slice(lead.length)) : undefined;
  const [passage, wish] = parts ?? ['', question];
  return { text: question, passage, wish };
}

/** What the student reads of a stored question, to be drawn: only the passage is Markdown. */
export function questionMarkdown(question: string): string {
  const { text, wish } = readQuestion(question);
  return text.slice(0, text.length - wish.length) + typedToMarkdown(wish);
}

/** The passage and the student's own words may hold quotation marks, too, nearly always in pairs. */
function splitAtPassage(end: string, text: string): readonly [passage: string, wish: string] | undefined {
  const countMarks = (words: string) => words.split('"').length - 1;
  // The end itself holds the odd one.
  const arePaired = countMarks(text) % 2 === 1;
  let [place, marks] = [-1, 0];
  for (let at = text.indexOf(end); at >= 0; at = text.indexOf(end, at + 1)) {
    marks += countMarks(text.slice(Math.max(0, place), at));
    place = at;
    if (arePaired && marks % 2 === 0) break;
  }
  return place < 0 ? undefined : [text.slice(0, place), text.slice(place + end.length)];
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
