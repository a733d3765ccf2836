/**
 * A browser opens its camera, its file chooser and its share sheet only shortly after a tap. Where a question or a
 * slow answer came in between, this asks for one more. False when the student would rather not.
 */
export function ensureUserGesture(action: string): Promise<boolean> {
  if (navigator.userActivation?.isActive ?? true) return Promise.resolve(true);
  const dialog = document.createElement('dialog');
  dialog.style.cssText =
    'border:0;border-radius:16px;padding:20px;text-align:center;font:16px sans-serif;' +
    'background:var(--mui-palette-background-paper,#fff);color:var(--mui-palette-text-primary,#222)';
  const button = (text: string, value: string, style: string) => {
    const element = document.createElement('button');
    element.textContent = text;
    element.style.cssText = `border:0;border-radius:12px;padding:12px 20px;margin:16px 6px 0;font:inherit;${style}`;
    element.onclick = () => dialog.close(value);
    return element;
  };
  dialog.append(
    `准备好了，轻点即可${action}`,
    document.createElement('br'),
    button('取消', '', 'background:none;color:inherit'),
    button(action, 'go', 'background:var(--mui-palette-primary-main,#1976d2);color:#fff'),
  );
  document.body.append(dialog);
  dialog.showModal();
  return new Promise((resolve) => {
    dialog.onclose = () => {
      dialog.remove();
      resolve(dialog.returnValue === 'go');
    };
  });
}
