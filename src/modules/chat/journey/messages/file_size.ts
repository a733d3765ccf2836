const units = ['B', 'KB', 'MB', 'GB', 'TB'] as const;

/** A number of bytes as a student reads it. */
export function formatFileSize(bytes: number): string {
  const unit = bytes < 1 ? 0 : Math.min(Math.floor(Math.log2(bytes) / 10), units.length - 1);
  return `${(bytes / 1024 ** unit).toFixed(1)} ${units[unit]}`;
}
