/** A CSS colour that is fainter the smaller the value is within its range: opacity 0.6 to 1. */
export function weightedColor(color: string, value: number, maximum: number, minimum: number): string {
  const weight = maximum === minimum ? 1 : Math.min(1, Math.max(0, (value - minimum) / (maximum - minimum)));
  return `color-mix(in srgb, ${color} ${(weight * 0.4 + 0.6) * 100}%, transparent)`;
}

/** The look of a softly tinted card. */
export const tintBoxDecoration = {
  background: 'light-dark(#F3EDF7, var(--mui-palette-scheme-surfaceContainerHigh))',
  border: '1px solid light-dark(#F3EDF7, var(--mui-palette-scheme-surfaceContainerHigh))',
  borderRadius: 8,
  boxShadow: '0 4px 10px rgb(158 158 158 / 0.1)',
} as const;
