/** The Material 3 colour roles: [light, dark]. */
const roles = {
  primary: ['#415F91', '#AAC7FF'],
  onPrimary: ['#FFFFFF', '#0A305F'],
  primaryContainer: ['#D6E3FF', '#284777'],
  onPrimaryContainer: ['#284777', '#D6E3FF'],
  primaryFixed: ['#D6E3FF', '#D6E3FF'],
  primaryFixedDim: ['#AAC7FF', '#AAC7FF'],
  onPrimaryFixed: ['#001B3E', '#001B3E'],
  onPrimaryFixedVariant: ['#284777', '#284777'],
  secondary: ['#565F71', '#BEC6DC'],
  onSecondary: ['#FFFFFF', '#283141'],
  secondaryContainer: ['#DAE2F9', '#3E4759'],
  onSecondaryContainer: ['#3E4759', '#DAE2F9'],
  secondaryFixed: ['#DAE2F9', '#DAE2F9'],
  secondaryFixedDim: ['#BEC6DC', '#BEC6DC'],
  onSecondaryFixed: ['#131C2B', '#131C2B'],
  onSecondaryFixedVariant: ['#3E4759', '#3E4759'],
  tertiary: ['#705575', '#DDBCE0'],
  onTertiary: ['#FFFFFF', '#3F2844'],
  tertiaryContainer: ['#FAD8FD', '#573E5C'],
  onTertiaryContainer: ['#573E5C', '#FAD8FD'],
  tertiaryFixed: ['#FAD8FD', '#FAD8FD'],
  tertiaryFixedDim: ['#DDBCE0', '#DDBCE0'],
  onTertiaryFixed: ['#28132E', '#28132E'],
  onTertiaryFixedVariant: ['#573E5C', '#573E5C'],
  error: ['#BA1A1A', '#FFB4AB'],
  onError: ['#FFFFFF', '#690005'],
  errorContainer: ['#FFDAD6', '#93000A'],
  onErrorContainer: ['#93000A', '#FFDAD6'],
  surface: ['#F9F9FF', '#111318'],
  onSurface: ['#191C20', '#E2E2E9'],
  surfaceDim: ['#D9D9E0', '#111318'],
  surfaceBright: ['#F9F9FF', '#37393E'],
  surfaceContainerLowest: ['#FFFFFF', '#0C0E13'],
  surfaceContainerLow: ['#F3F3FA', '#191C20'],
  surfaceContainer: ['#EDEDF4', '#1D2024'],
  surfaceContainerHigh: ['#E7E8EE', '#282A2F'],
  surfaceContainerHighest: ['#E2E2E9', '#33353A'],
  onSurfaceVariant: ['#44474E', '#C4C6D0'],
  outline: ['#74777F', '#8E9099'],
  outlineVariant: ['#C4C6D0', '#44474E'],
  shadow: ['#000000', '#000000'],
  scrim: ['#000000', '#000000'],
  inverseSurface: ['#2E3036', '#E2E2E9'],
  inverseOnSurface: ['#F0F0F7', '#2E3036'],
  inversePrimary: ['#AAC7FF', '#415F91'],
  surfaceTint: ['#415F91', '#AAC7FF'],
} as const satisfies Record<string, readonly [string, string]>;

/**
 * Taken from the keys of the table, so a role added there reaches `ColorScheme` as well.
 */
type ColorRole = keyof typeof roles;
export type ColorScheme = Record<ColorRole, string>;

/**
 * Flattens the table to one mode by taking the same column of every pair: `primary` becomes
 * '#415F91' in light and '#AAC7FF' in dark. Roles whose pair holds one colour twice, such as
 * `primaryFixed`, come out alike in both. Each call builds a new object, so changing a result
 * leaves the table as it is.
 */
export function colorScheme(mode: 'light' | 'dark'): ColorScheme {
  // Light has to stand first in every pair. The type can't tell a swapped pair, as both halves are
  // strings.
  const column = mode === 'light' ? 0 : 1;
  // `Object.fromEntries` loses the names of the keys, hence the cast; it holds because every role
  // is carried over.
  return Object.fromEntries(Object.entries(roles).map(([role, pair]) => [role, pair[column]])) as ColorScheme;
}
