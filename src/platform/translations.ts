/** A text, and the element that shows it in another language. */
interface Translation {
  text: Text;
  original: string;
  shown: Element;
}

/**
 * Browsers translate a page by putting `<font>` elements in the place of its texts. React goes on with these texts: it would
 * fail to remove one that is gone, and nobody would see what it writes there. So each comes back, empty, before its
 * translation, which goes when React changes or removes the text.
 */
export function followTranslations(): void {
  const translations = new WeakMap<Node, Translation>();

  const begin = (text: Text, shown: Element) => {
    const translation = { text, original: text.data, shown };
    // Some browsers move the text itself into their element.
    if (text.parentNode) text.replaceWith(text.cloneNode());
    text.data = '';
    shown.before(text);
    translations.set(text, translation).set(shown, translation);
    observer.observe(text, { characterData: true });
  };
  const end = ({ text, shown }: Translation) => {
    shown.remove();
    translations.delete(text);
    translations.delete(shown);
  };

  const observer = new MutationObserver((changes) => {
    for (const { type, target, addedNodes, removedNodes, previousSibling, nextSibling } of changes) {
      const changed = type === 'characterData' && translations.get(target);
      if (changed) end(changed);
      for (const node of removedNodes) {
        const translation = translations.get(node);
        if (translation) {
          end(translation);
          // The student wants to read the original again, or React has moved it.
          if (translation.text.data === '') translation.text.data = translation.original;
        } else if (node instanceof Text) {
          const neighbours = [...addedNodes, previousSibling, nextSibling];
          const shown = neighbours.find((other) => other?.nodeName === 'FONT' && !translations.has(other));
          if (shown) begin(node, shown as Element);
        }
      }
    }
    // What has just been done here.
    observer.takeRecords();
  });
  observer.observe(document, { childList: true, subtree: true });
}
