const settlingTime = 150;

/** Tells of each change of the selection at once, and again when it has been left alone for a moment. */
export function followSelection(onChange: () => void, onSettled: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const change = () => {
    clearTimeout(timer);
    onChange();
    timer = setTimeout(onSettled, settlingTime);
  };
  document.addEventListener('selectionchange', change);
  return () => {
    clearTimeout(timer);
    document.removeEventListener('selectionchange', change);
  };
}
