/**
 * Removes what stands above program text on its page: the name of its language, and the button to copy it. Answers
 * whether there was any.
 */
export function removeCodeLabels(page: Document): boolean {
  const before = page.querySelectorAll('*').length;
  for (const code of page.querySelectorAll('pre')) {
    for (const part of code.querySelectorAll(':not(code, code *)')) if (isLabel(part)) part.remove();
    const text = code.querySelector('code');
    // A bar without buttons holds only the name.
    if (text) removeBefore(text, code, (part) => part.matches('div, header') && part.textContent.length < 40);
    // It may also stand beside the program text, in a box with it.
    const box = code.parentElement!;
    removeBefore(code, box === page.body ? box : box.parentElement!, isLabel);
  }
  return page.querySelectorAll('*').length < before;
}

/** "copy" alone may also be a word of the program. */
const isLabel = (part: Element) =>
  label.test(part.textContent) &&
  (part.matches('button') || (part.matches('div, span, header') && /复制|copy code/i.test(part.textContent)));

const label =
  /^\s*(?:[a-z][\w+#.-]*)?\s*(?:(?:运行|下载|预览|收起|折叠|展开)\s*)*(?:复制(?:代码)?|copy(?: code)?)\s*(?:(?:运行|下载|预览|收起|折叠|展开)\s*)*$/i;

/** Removes the elements between the start of `end` and the text, from the last, as long as they are labels. */
function removeBefore(text: Element, end: Element, isUnwanted: (part: Element) => boolean): void {
  for (let place = text; place !== end && place.parentElement; place = place.parentElement) {
    while (place.previousElementSibling && isUnwanted(place.previousElementSibling))
      place.previousElementSibling.remove();
  }
}
