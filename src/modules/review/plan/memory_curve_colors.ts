export const curveColors = {
  reviews: 'var(--mui-palette-primary-main)',
  prediction: 'var(--mui-palette-scheme-tertiary)',
  theory: 'light-dark(#7c4dff, #b39dff)',
};
