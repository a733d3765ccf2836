/*
 * Puts its children under the MUI theme of the given mode, together with the baseline styles.
 */
import CssBaseline from '@mui/material/CssBaseline';
import { ThemeProvider } from '@mui/material/styles';
import { type ReactNode, useMemo } from 'react';
import { MaterialTheme } from './material_theme';
import { createTextTheme } from './text_theme';
import './base.css';
import './fonts.css';

/** Gives all views the light or dark theme. */
export function AppTheme({ mode, children }: { mode: 'light' | 'dark'; children: ReactNode }) {
  // `mode` is also the name of the method called. The theme is built anew only when it changes.
  const theme = useMemo(() => new MaterialTheme(createTextTheme())[mode](), [mode]);
  return (
    <ThemeProvider theme={theme}>
      <CssBaseline enableColorScheme />
      {children}
    </ThemeProvider>
  );
}
