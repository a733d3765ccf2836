/**
 * Gives the curves of the memory chart their colours and names, shared by the legend and the plot.
 */
export const curveColors = {
  reviews: 'var(--mui-palette-primary-main)',
  prediction: 'var(--mui-palette-scheme-tertiary)',
  theory: 'light-dark(#7c4dff, #b39dff)',
};

export const curveNames = { reviews: '实际记忆曲线', prediction: '预测曲线', theory: '艾宾浩斯曲线' };
