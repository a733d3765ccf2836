import { createTheme, type Theme } from '@mui/material/styles';
import { MemoryHealthTheme } from '@/models/mastery';
import { type ColorScheme, colorScheme } from './color_schemes';
import type { TextStyle, TextStyleName, TextTheme } from './text_theme';

type MemoryHealthColors = Omit<MemoryHealthTheme, 'lerp'>;

declare module '@mui/material/styles' {
  interface CssThemeVariables {
    enabled: true;
  }
  interface Palette {
    /** All Material 3 roles; in CSS `var(--mui-palette-scheme-surfaceContainer)`. */
    scheme: ColorScheme;
    /** The colours of a note's mastery; in CSS `var(--mui-palette-memoryHealth-good)`. */
    memoryHealth: MemoryHealthColors;
    /** The text on a ground of any colour: `color(from var(--subject) var(--mui-palette-textOn))`. */
    textOn: string;
    /** A text in any colour, also on a tint of it: `oklch(from var(--subject) var(--mui-palette-textIn))`. */
    textIn: string;
  }
  interface PaletteOptions {
    scheme: ColorScheme;
    memoryHealth: MemoryHealthColors;
    textOn: string;
    textIn: string;
  }
  interface TypeText {
    /** For placeholders and times: the palest that can be read on every surface. */
    faint: string;
  }
  /** In CSS `font: var(--mui-font-titleMedium)`. */
  interface TypographyVariants extends Record<TextStyleName, TextStyle> {}
  interface TypographyVariantsOptions extends Partial<Record<TextStyleName, TextStyle>> {}
}

/** White on dark grounds and black on light ones, in XYZ: at a luminance of 0.179 both can be read. */
const whiteOrBlack = [0.9505, 1, 1.089].map((white) => `clamp(0, (0.179 - y) * 1000, ${white})`).join(' ');

export class MaterialTheme {
  constructor(private readonly _textTheme: TextTheme) {}

  light(): Theme {
    return this.#create('light');
  }

  dark(): Theme {
    return this.#create('dark');
  }

  /** Its variables hold only there. */
  darkWithin(rootSelector: string): Theme {
    return this.#create('dark', rootSelector);
  }

  #create(mode: 'light' | 'dark', rootSelector = ':root'): Theme {
    const scheme = colorScheme(mode);
    const text = this._textTheme;
    const color = (main: string, contrastText: string) => ({ main, contrastText });
    return createTheme({
      cssVariables: { rootSelector },
      // For those who asked for calm, spinners and dialogs of MUI stand still, too.
      motion: { reducedMotion: 'system' },
      palette: {
        mode,
        scheme,
        memoryHealth: { ...MemoryHealthTheme[mode] },
        textOn: `xyz-d65 ${whiteOrBlack} / 1`,
        textIn: `${mode === 'light' ? 'min(l, 0.46)' : 'max(l, 0.74)'} calc(c * 0.75) h / 1`,
        primary: color(scheme.primary, scheme.onPrimary),
        secondary: color(scheme.secondary, scheme.onSecondary),
        error: color(scheme.error, scheme.onError),
        background: { default: scheme.surface, paper: scheme.surfaceContainerLow },
        text: {
          primary: scheme.onSurface,
          secondary: scheme.onSurfaceVariant,
          faint: mode === 'light' ? '#62656D' : '#9B9DA6',
        },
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
        MuiInputBase: {
          defaultProps: { translate: 'no' },
          styleOverrides: { input: { '&::placeholder': { color: 'var(--mui-palette-text-faint)', opacity: 1 } } },
        },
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
