/** "当天" or "提前3天" */
export const formatDaysBefore = (days: number) => (days === 0 ? '当天' : `提前${days}天`);
