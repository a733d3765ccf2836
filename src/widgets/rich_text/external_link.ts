/*
 * Writes links into the editor and reads them back. The given address is stored in `data-address`,
 * and `href` is added only if it can be opened, so 'example.com' is kept but leads nowhere when
 * clicked.
 */
import Inline from 'quill/blots/inline.js';

/** Keeps every address as it was given, but only absolute web addresses can be opened, outside the application. */
export class ExternalLink extends Inline {
  static override blotName = 'link';
  static override tagName = 'A';

  static override create(address: string): HTMLElement {
    const node = document.createElement('a');
    setAddress(node, address);
    return node;
  }

  static override formats(node: HTMLElement): string | null {
    // Links that `setAddress` hasn't written, such as pasted ones, may have only an `href`.
    return node.dataset.address ?? node.getAttribute('href');
  }

  override format(name: string, value: unknown): void {
    if (name === 'link' && value) setAddress(this.domNode, String(value));
    else super.format(name, value);
  }
}

function setAddress(node: HTMLElement, address: string): void {
  node.dataset.address = address;
  if (/^https?:\/\//i.test(address) && URL.canParse(address)) {
    node.setAttribute('href', address);
    node.setAttribute('target', '_blank');
    node.setAttribute('rel', 'noopener noreferrer');
  } else node.removeAttribute('href');
}
