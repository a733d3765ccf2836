/**
 * Whose it is decides what ends it, besides the student who saves it or gives it up. What is the student's goes when they
 * sign out or another one signs in. What belongs to a stored thing stays on the phone with it, whoever is signed in.
 */
type Owner = 'student' | 'note' | 'idea' | 'countdown' | 'group';

/**
 * All that the phone keeps unsaved: how it is named, what it is and where the student finds it again, and whose it is.
 * In a name, * stands for anything. Whatever begins with a stored thing, as `note/<id>/` does, ends with it in any case.
 */
const draftKinds = {
  /** A new note: in the editor of "记一记". */
  new_note: 'student',
  /** Title, text, summary and keywords: in the note's edit mode, to which its page leads. */
  'note/*/edit/texts': 'note',
  /** The text of a rich-text note: in its editor, to which edit mode leads. */
  'note/*/edit/text': 'note',
  /** A keyword: where one is added in edit mode. */
  'note/*/keyword': 'note',
  /** A short idea: in the sheet of "添加想法". */
  'note/*/new-idea/': 'note',
  /** An idea about a part of the note: in its editor, and offered in that of another one. */
  'note/*/new-idea/*': 'note',
  /** Changes of a stored idea, short or as a document: in its editor, to which its page leads. */
  'note/*/idea/*/text': 'idea',
  'note/*/idea/*/document': 'idea',
  /** A thought during a review: where it is written. */
  'note/*/thought': 'note',
  /** What the student is about to ask about a part of the note, or all of it: among the questions to ask. */
  'note/*/question/*': 'note',
  /** What they are about to ask while they write: in the sheet of the writing assistant. */
  'note/*/writing-question': 'note',
  'writing-question': 'student',
  /** Answers of the model, with what was asked: in the menu from which it was asked. */
  'note/*/question-answer/*': 'note',
  'note/*/writing-answer/*': 'note',
  'writing-answer/*': 'student',
  /** Photos about which the model was asked, or is to be, with its answer: in the menu from which they were taken. */
  'note/*/photo-answer/*': 'note',
  'photo-answer/*': 'student',
  /** What has arrived of the analysis of a card: where it is asked for. */
  'note/*/card-analysis/*': 'note',
  /** New cards that were not stored: in the menu that makes them. */
  'note/*/new-cards/*': 'note',
  /** A new note about which the model has still to be asked. It is asked by itself, for the student who made the note. */
  'note/*/waiting': 'student',
  /** A new countdown, one of each type, and changes of a stored one: in their form. */
  'countdown/new-*/': 'student',
  'countdown/*/': 'countdown',
  /** A question to the tutor, with its photos: in the chat's input field. */
  'chat/question': 'student',
  /** New scores: in the grade book's form. */
  grades: 'student',
  /** The name of a new subject: wherever one can be added. */
  'new-subject': 'student',
  /** The name of a new group of notes, and that of a stored one: in the dialogs that ask for them. */
  'new-group': 'student',
  'group/*/name': 'group',
  /** The student's nickname: in the dialog that changes it. */
  nickname: 'student',
  /** The name of a new study room: in its form. */
  'study-room/name': 'student',
  /** A note to another member of a study room: where it is written. */
  'study-room/note/*': 'student',
  /** Notes from other members that the student has not read: on the page of their room. */
  'study-room/unread-notes': 'student',
  /** The focus session that was running when the application ended: offered at the next start. */
  'focus-session': 'student',
} as const satisfies Record<string, Owner>;

type Named<Pattern extends string> = Pattern extends `${infer Start}*${infer End}`
  ? `${Start}${string}${Named<End>}`
  : Pattern;

export type DraftName = { [Pattern in keyof typeof draftKinds]: Named<Pattern> }[keyof typeof draftKinds];

type DraftKind = keyof typeof draftKinds;
/** Those that are the student's. */
export type StudentsKind = {
  [Kind in DraftKind]: (typeof draftKinds)[Kind] extends 'student' ? Kind : never;
}[DraftKind];

const patterns = Object.keys(draftKinds).map(
  (kind) => [new RegExp(`^${kind.replaceAll('*', '.*')}$`, 's'), kind as DraftKind] as const,
);

/** The first kind that fits is the closest one. */
const kindOf = (name: string) => patterns.find(([pattern]) => pattern.test(name))?.[1];
const isStudents = (kind: DraftKind): kind is StudentsKind => draftKinds[kind] === 'student';

export function studentsKindOf(name: string): StudentsKind | null {
  const kind = kindOf(name);
  return kind && isStudents(kind) ? kind : null;
}

/** What an earlier version has left under another name is the student's, too. */
export function isStudentsOwn(name: string): boolean {
  const kind = kindOf(name);
  return !kind || isStudents(kind);
}
