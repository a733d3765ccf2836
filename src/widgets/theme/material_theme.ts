import { createTheme, type Theme } from '@mui/material/styles';
import { MemoryHealthTheme } from '@/models/mastery';
import { type ColorScheme, colorScheme } from './color_schemes';
import type { TextStyle, TextStyleName, TextTheme } from './text_theme';

type MemoryHealthColors = Omit<MemoryHealthTheme, 'lerp'>;

declare module '@mui/material/styles' {
  interface Palette {
    /** All Material 3 roles; in CSS `var(--mui-palette-scheme-surfaceContainer)`. */
    scheme: ColorScheme;
    /** The colours of a note's mastery; in CSS `var(--mui-palette-memoryHealth-good)`. */
    memoryHealth: MemoryHealthColors;
  }
  interface PaletteOptions {
    scheme: ColorScheme;
    memoryHealth: MemoryHealthColors;
  }
  /** In CSS `font: var(--mui-font-titleMedium)`. */
  interface TypographyVariants extends Record<TextStyleName, TextStyle> {}
  interface TypographyVariantsOptions extends Partial<Record<TextStyleName, TextStyle>> {}
}

export class MaterialTheme {
  constructor(private readonly _textTheme: TextTheme) {}

  light(): Theme {
    return this.#create('light');
  }

  dark(): Theme {
    return this.#create('dark');
  }

  #create(mode: 'light' | 'dark'): Theme {
    const scheme = colorScheme(mode);
    const text = this._textTheme;
    const color = (main: string, contrastText: string) => ({ main, contrastText });
    return createTheme({
      cssVariables: true,
      // For those who asked for calm, spinners and dialogs of MUI stand still, too.
      motion: { reducedMotion: 'system' },
      palette: {
        mode,
        scheme,
        memoryHealth: { ...MemoryHealthTheme[mode] },
        primary: color(scheme.primary, scheme.onPrimary),
        secondary: color(scheme.secondary, scheme.onSecondary),
        error: color(scheme.error, scheme.onError),
        background: { default: scheme.surface, paper: scheme.surfaceContainerLow },
        text: { primary: scheme.onSurface, secondary: scheme.onSurfaceVariant },
        divider: scheme.outlineVariant,
      },
      shape: { borderRadius: 12 },
      typography: {
        ...text,
        fontFamily: text.bodyMedium.fontFamily,
        h1: text.displayLarge,
        h2: text.displayMedium,
        h3: text.displaySmall,
        h4: text.headlineMedium,
        h5: text.headlineSmall,
        h6: text.titleLarge,
        subtitle1: text.titleMedium,
        subtitle2: text.titleSmall,
        body1: text.bodyLarge,
        body2: text.bodyMedium,
        caption: text.bodySmall,
        button: { ...text.labelLarge, textTransform: 'none' },
        overline: { ...text.labelSmall, textTransform: 'none' },
      },
      components: {
        // Beside texts of twice the size, icons that grew as well would push the last buttons off the screen.
        MuiSvgIcon: {
          styleOverrides: {
            fontSizeSmall: { fontSize: 20 },
            fontSizeMedium: { fontSize: 24 },
            fontSizeLarge: { fontSize: 35 },
          },
        },
        MuiButton: { defaultProps: { disableElevation: true }, styleOverrides: { root: { borderRadius: 20 } } },
        // It rises with its size, or it would lie on what is typed.
        MuiInputLabel: {
          styleOverrides: {
            outlined: { '&.MuiInputLabel-shrink': { transform: 'translate(14px, -0.5625rem) scale(0.75)' } },
          },
        },
        MuiTextField: { defaultProps: { autoComplete: 'off' } },
      },
    });
  }
}
