import Button from '@mui/material/Button';
import { createTheme, ThemeProvider } from '@mui/material/styles';
import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { createRoot } from 'react-dom/client';

// The libraries that every page stands on, and nothing of our own.
const taps = observable.box(0);
const tap = () => runInAction(() => taps.set(taps.get() + 1));
const Page = observer(() => <Button onClick={tap}>记一记{taps.get() || ''}</Button>);

createRoot(document.getElementById('root')!).render(
  <ThemeProvider theme={createTheme({ cssVariables: true })}>
    <Page />
  </ThemeProvider>,
);
