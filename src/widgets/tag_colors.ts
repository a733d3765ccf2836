import { amber, blue, cyan, green, indigo, orange, pink, purple, red, teal } from '@mui/material/colors';

const palette = [blue, green, amber, red, purple, teal, indigo, cyan, pink, orange];
const shades = [300, 400, 500, 600] as const;

/** Gives the ten usual subjects ten colours, "已掌握" a green and "不懂" a red. */
const factor = 12_037;

/** The same name always gets the same colour. */
export function tagColor(name: string): string {
  let hash = 0;
  for (let index = 0; index < name.length; index++) hash = Math.imul(hash ^ name.charCodeAt(index), factor) >>> 1;
  return palette[hash % palette.length]![shades[(hash >> 8) % shades.length]!];
}
