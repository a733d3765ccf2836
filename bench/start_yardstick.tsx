/*
 * Draws the notes that a worker sends as plain articles, with one button below them. The worker's
 * message goes into an observable box, and the observing component draws again with the new rows.
 * Until then the button stands there alone.
 */
import Button from '@mui/material/Button';
import { createTheme, ThemeProvider } from '@mui/material/styles';
import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { createRoot } from 'react-dom/client';

interface Note {
  title: string;
  content: string;
}

// The libraries that every page stands on, the database and its first rows, and nothing of our own.
const notes = observable.box<readonly Note[]>([], { deep: false });
const worker = new Worker(new URL('./start_yardstick_worker.ts', import.meta.url), { type: 'module' });
worker.onmessage = ({ data }) => runInAction(() => notes.set(data));

const Page = observer(() => (
  <>
    {notes.get().map(({ title, content }) => (
      <article key={title}>
        <h2>{title}</h2>
        <p>{content.slice(0, 100)}</p>
      </article>
    ))}
    <Button>记一记</Button>
  </>
));

createRoot(document.getElementById('root')!).render(
  <ThemeProvider theme={createTheme({ cssVariables: true })}>
    <Page />
  </ThemeProvider>,
);
