/*
 * Builds the small icons of the note cards as plain SVG elements, once when the module loads.
 */
import type { ReactNode } from 'react';

/** Plain lines: a card is drawn too often for icon components. */
function icon(shape: ReactNode, isFilled = false): ReactNode {
  // Size and colour come from the surrounding text, through "1em" and currentColor.
  return (
    <svg
      viewBox="0 0 24 24"
      width="1em"
      height="1em"
      fill={isFilled ? 'currentColor' : 'none'}
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {shape}
    </svg>
  );
}

/**
 * React elements don't change, so one of each can stand in many cards at once. The stroke of no
 * length in the tag shows as a dot thanks to the round line caps.
 */
export const cardIcons = {
  clock: icon(
    <>
      <circle cx="12" cy="12" r="9" />
      <path d="M12 7v5l3 2" />
    </>,
  ),
  pin: icon(<path d="M9 3h6l-1 7 4 4H6l4-4zM12 14v7" />, true),
  attachment: icon(<path d="M20 11l-8 8a5 5 0 0 1-7-7l8-8a3.5 3.5 0 0 1 5 5l-8 8a1.8 1.8 0 0 1-2.5-2.5L14 8" />),
  tag: icon(<path d="M3 12V4h8l9 9-8 8zM7.5 8.5v0" />),
  archive: icon(<path d="M3 4h18v4H3zM5 8v12h14V8M10 12h4" />),
  star: icon(<path d="M12 3.5l2.6 5.4 5.9.8-4.3 4.1 1 5.9-5.2-2.8-5.2 2.8 1-5.9-4.3-4.1 5.9-.8z" />, true),
  check: icon(<path d="M6 12.5l4 4 8-9" />),
};
