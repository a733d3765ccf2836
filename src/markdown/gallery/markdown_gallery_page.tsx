/*
 * Shows one school note in one form at a time, chosen with two rows of tabs. The chosen subject
 * picks the text and the chosen form picks the function that renders it, so any pair can be looked
 * at.
 */
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { type ReactElement, useState } from 'react';
import { notes, type Subject } from '@/markdown_text/school_notes';
import { AppPage } from '@/widgets/app_page';
import { MarkdownStyleProvider } from '../markdown_style_provider';
import { TutorMarkdown } from '../views/tutor_markdown';
import styles from './markdown_gallery_page.module.css';

/**
 * The keys are both the labels of the tabs and the values kept in the state, so a new entry here
 * gets its tab without further code.
 */
const forms: Record<string, (text: string) => ReactElement> = {
  回答: (text) => MarkdownStyleProvider.buildQuestionAnswerMarkdown(text),
  笔记: (text) => MarkdownStyleProvider.buildInteractiveMarkdown(text, 0),
  阅读: (text) => MarkdownStyleProvider.buildReadingModeMarkdownWithMarkup(text),
  补充: (text) => MarkdownStyleProvider.buildSupplementNoteMarkdown(text),
  基本: (text) => <TutorMarkdown text={text} />,
};

/** School notes of all subjects in every form that the application shows them in, for development. */
export function MarkdownGalleryPage() {
  const [subject, setSubject] = useState<Subject>('数学');
  // Must be a key of forms, since the lookup below is not checked; later values come only from
  // those keys.
  const [form, setForm] = useState('回答');
  // Both rows share this helper. It deals in plain strings, hence the cast to Subject where the
  // names of the notes come back.
  const tabs = (names: string[], value: string, choose: (name: string) => void) => (
    <Tabs variant="scrollable" value={value} onChange={(_, name) => choose(name)}>
      {names.map((name) => (
        <Tab key={name} value={name} label={name} />
      ))}
    </Tabs>
  );
  return (
    <AppPage
      title="Markdown"
      below={
        <>
          {tabs(Object.keys(notes), subject, (name) => setSubject(name as Subject))}
          {tabs(Object.keys(forms), form, setForm)}
        </>
      }
    >
      <div className={styles.note}>{forms[form]!(notes[subject])}</div>
    </AppPage>
  );
}
