/** The fifteen styles of the Material 3 type scale: [size, line height, weight, letter spacing in px]. */
const scale = {
  displayLarge: [57, 1.12, 400, -0.25],
  displayMedium: [45, 1.16, 400, 0],
  displaySmall: [36, 1.22, 400, 0],
  headlineLarge: [32, 1.25, 400, 0],
  headlineMedium: [28, 1.29, 400, 0],
  headlineSmall: [24, 1.33, 400, 0],
  titleLarge: [22, 1.27, 400, 0],
  titleMedium: [16, 1.5, 500, 0.15],
  titleSmall: [14, 1.43, 500, 0.1],
  bodyLarge: [16, 1.5, 400, 0.5],
  bodyMedium: [14, 1.43, 400, 0.25],
  bodySmall: [12, 1.33, 400, 0.4],
  labelLarge: [14, 1.43, 500, 0.1],
  labelMedium: [12, 1.33, 500, 0.5],
  labelSmall: [11, 1.45, 500, 0.5],
} as const;

export type TextStyleName = keyof typeof scale;

export type TextStyle = {
  fontFamily: string;
  fontSize: string;
  lineHeight: number;
  fontWeight: number;
  letterSpacing: string;
};

export type TextTheme = Record<TextStyleName, TextStyle>;

const sansSerif = [
  'Roboto',
  '-apple-system',
  'BlinkMacSystemFont',
  'Segoe UI',
  'Helvetica Neue',
  'Arial',
  'sans-serif',
];
const monospace = ['SF Mono', 'Monaco', 'Inconsolata', 'Roboto Mono', 'Courier New', 'monospace'];

/**
 * The first match counts, and case doesn't. 'Young Serif' passes the first two tests by and gets
 * the serif list; an unknown name ends with the sans-serif one.
 */
function fontFallbacks(family: string): string[] {
  const name = family.toLowerCase();
  if (name.includes('roboto')) return sansSerif;
  if (/mono|code|courier/.test(name)) return monospace;
  if (name.includes('serif')) return ['Times New Roman', 'Georgia', 'serif'];
  return sansSerif;
}

/**
 * Drops repeated names, as Roboto also heads its own fallbacks, and quotes those with anything but
 * letters and hyphens. Generic names like sans-serif must stay bare, or CSS would look for a font
 * called that.
 */
const familyList = (names: string[]) =>
  [...new Set(names)].map((name) => (/^[a-z-]+$/i.test(name) ? name : `"${name}"`)).join(', ');

/** A serif face for headings and titles, a sans-serif one for all that is read and tapped. */
export function createTextTheme(): TextTheme {
  const entries = Object.entries(scale).map(([name, [size, lineHeight, fontWeight, spacing]]) => {
    const family = /^(body|label)/.test(name) ? 'Roboto' : 'Young Serif';
    // Sizes become rem, so that they follow the root font size: 14 gives 0.875rem. Letter spacing
    // stays in px.
    const style: TextStyle = {
      fontFamily: familyList([family, ...fontFallbacks(family)]),
      fontSize: `${size / 16}rem`,
      lineHeight,
      fontWeight,
      letterSpacing: `${spacing}px`,
    };
    return [name, style];
  });
  const theme = Object.fromEntries(entries) as TextTheme;
  // By its name this style would get the serif face. Only size and weight, 1rem and 500, remain
  // from the table; the spread has to come first, or it would undo the values below it.
  theme.titleMedium = {
    ...theme.titleMedium,
    fontFamily: familyList(['Roboto', '.SF UI Display', 'Arial', 'sans-serif']),
    letterSpacing: '-0.3px',
    lineHeight: 1.2,
  };
  return theme;
}
