import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { followTranslations } from './translations';

const Figures = ({ count }: { count: number }) => (
  <p>
    共{count}条{count === 1 && '，仅此而已'}
    {count > 1 && <b>！</b>}
  </p>
);

const fontOf = (text: Text) => {
  const font = document.createElement('font');
  text.before(font);
  return font;
};

followTranslations();

test.each([
  {
    way: 'puts its own words in the place of each text',
    translate: (text: Text) => {
      fontOf(text).append(`<${text.data}>`);
      text.remove();
    },
  },
  {
    way: 'moves each text into an element',
    translate: (text: Text) => {
      fontOf(text).append(text);
      text.data = `<${text.data}>`;
    },
  },
])('where a browser translates and $way, React goes on', async ({ translate }) => {
  const { container, rerender } = await render(<Figures count={1} />);
  const paragraph = container.querySelector('p')!;
  const texts = [...paragraph.childNodes].filter((node) => node instanceof Text);
  texts.forEach(translate);
  expect(paragraph.textContent).toBe('<共><1><条><，仅此而已>');
  await rerender(<Figures count={2} />);
  await expect.poll(() => paragraph.textContent).toBe('<共>2<条>！');
});

test('the original comes back when the student wants to read it again', async () => {
  const { container } = await render(<Figures count={1} />);
  const paragraph = container.querySelector('p')!;
  const text = paragraph.firstChild as Text;
  const font = document.createElement('font');
  font.append('<共>');
  text.replaceWith(font);
  await expect.poll(() => text.data).toBe('');
  font.replaceWith(text);
  await expect.poll(() => paragraph.textContent).toBe('共1条，仅此而已');
});
