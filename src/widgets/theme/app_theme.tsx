import CssBaseline from '@mui/material/CssBaseline';
import { ThemeProvider } from '@mui/material/styles';
import { type ReactNode, useState } from 'react';
import { MaterialTheme } from './material_theme';
import { createTextTheme } from './text_theme';
import './base.css';
import './fonts.css';

export const prefersDark = () => window.matchMedia('(prefers-color-scheme: dark)').matches;

/** Gives all views the light or dark theme, whichever the phone had when the application started. */
export function AppTheme({ mode, children }: { mode?: 'light' | 'dark'; children: ReactNode }) {
  const [theme] = useState(() => {
    const themes = new MaterialTheme(createTextTheme());
    return (mode ?? (prefersDark() ? 'dark' : 'light')) === 'dark' ? themes.dark() : themes.light();
  });
  return (
    <ThemeProvider theme={theme}>
      <CssBaseline enableColorScheme />
      {children}
    </ThemeProvider>
  );
}
