import type { NoteGroup } from '@/models/note_group';

/** The group's colour in CSS, alpha included. */
export function groupColor({ color }: NoteGroup): string {
  const rgba = ((color << 8) | ((color >>> 24) & 0xff)) >>> 0;
  return `#${rgba.toString(16).padStart(8, '0')}`;
}
