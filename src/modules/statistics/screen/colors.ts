/** Dark enough to be read on a light card, and light enough on a dark one. */
export const colors = {
  orange: 'light-dark(#a34f00, #ffb74d)',
  amber: 'light-dark(#8a6d00, #ffd54f)',
  lightGreen: 'light-dark(#4a7a28, #aed581)',
  green: 'light-dark(#2e7d32, #81c784)',
  teal: 'light-dark(#00796b, #80cbc4)',
  blue: 'light-dark(#1565c0, #90caf9)',
  purple: 'light-dark(#9c27b0, #ce93d8)',
  red: 'light-dark(#c62828, #ef9a9a)',
  redAccent: 'light-dark(#d50000, #ff8a80)',
};
