import { ThemeProvider, useTheme } from '@mui/material/styles';
import type { ReactNode } from 'react';
import { MaterialTheme } from './material_theme';
import { createTextTheme } from './text_theme';

let theme: ReturnType<MaterialTheme['dark']> | undefined;

/** The dark theme for what lies within an element with `data-night`, also on a light phone. */
export function NightTheme({ children }: { children: ReactNode }) {
  const isDark = useTheme().palette.mode === 'dark';
  if (isDark) return children;
  theme ??= new MaterialTheme(createTextTheme()).darkWithin('[data-night]');
  // By itself it would take the variables of the theme around it.
  return (
    <ThemeProvider theme={theme} disableNestedContext>
      {children}
    </ThemeProvider>
  );
}
