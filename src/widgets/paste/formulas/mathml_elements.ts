/** An element of a formula, as web pages write it. */
export function create(name: string, ...children: (Element | string)[]): HTMLElement {
  const element = document.createElement(name);
  element.append(...children);
  return element;
}

/** Several parts in the place of one. */
export const joined = (parts: readonly HTMLElement[]): HTMLElement =>
  parts.length === 1 ? parts[0]! : create('mrow', ...parts);

export function wideSpace(): HTMLElement {
  const space = create('mspace');
  space.setAttribute('width', '1em');
  return space;
}
