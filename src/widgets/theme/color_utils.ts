/** A CSS colour that is fainter the smaller the value is within its range: opacity 0.6 to 1. */
export function weightedColor(color: string, value: number, maximum: number, minimum: number): string {
  const weight = maximum === minimum ? 1 : Math.min(1, Math.max(0, (value - minimum) / (maximum - minimum)));
  return `color-mix(in srgb, ${color} ${(weight * 0.4 + 0.6) * 100}%, transparent)`;
}

/** The text on a ground of this colour, for a `style`; style sheets do the same. */
export const textOn = (color: string) => `color(from ${color} var(--mui-palette-textOn))`;

/** A text in this colour, also on a tint of it. */
export const textIn = (color: string) => `oklch(from ${color} var(--mui-palette-textIn))`;

/** The look of a softly tinted card. */
export const tintBoxDecoration = {
  background: 'light-dark(#F3EDF7, var(--mui-palette-scheme-surfaceContainerHigh))',
  border: '1px solid light-dark(#F3EDF7, var(--mui-palette-scheme-surfaceContainerHigh))',
  borderRadius: 8,
  boxShadow: '0 4px 10px rgb(158 158 158 / 0.1)',
} as const;
