import { expect, test } from 'vitest';
import { readModelJson } from './model_json';

const note = { title: '惯性', keywords: ['力', '质量'], subject: '物理' };
const json = JSON.stringify(note);
const { raw } = String;

test.each([
  ['as asked for', json],
  ['words around it', `好的，集合 {1,2} 的笔记如下：\n${json}\n希望 {有用}！`],
  ['English words around it', `Here {x: it} is:\n${json}\nHope {this} helps`],
  ['a fence around it', `\`\`\`json\n${json}\n\`\`\`\n以上{仅供参考}。`],
  ['a list around it', `[${json}]`],
  ['too many commas', '{"title": "惯性", "keywords": ["力", "质量",], "subject": "物理",}'],
  ['too few commas', '{"title": "惯性"\n"keywords": ["力" "质量"]\n"subject": "物理"}'],
  [
    'comments',
    '{\n  // 元数据\n  "title": "惯性", // 不超过20字\n  "keywords": ["力", "质量"], /* 三个 */ "subject": "物理"}',
  ],
  ['Chinese quotes and signs', '{“title”：“惯性”，“keywords”：[“力”、“质量”]，“subject”：“物理”}'],
  ['Chinese signs', '{"title"："惯性"，"keywords"：["力"，"质量"]，"subject"："物理"}'],
  ['single quotes', "{'title': '惯性', 'keywords': ['力', '质量'], 'subject': '物理'}"],
  ['no quotes around names', '{title: "惯性", keywords: ["力", "质量"], subject: "物理"}'],
  ['an end that is missing', '{"title": "惯性", "keywords": ["力", "质量"], "subject": "物理'],
])('an object with %s', (_name, answer) => {
  expect(readModelJson(answer)).toEqual(note);
});

test.each([
  [
    'LaTeX with one backslash',
    raw`求 $\Delta$、$\sin\theta$、\(F=ma\)、$\frac{1}{2}$、\beta\rho\times\nu\neq\underline{x}`,
  ],
  ['LaTeX with two', raw`求 $\\Delta$、$\\theta$、$\\nu$`, raw`求 $\Delta$、$\theta$、$\nu$`],
  ['escaped signs', raw`一\n二\nE=mc\t\"三\"\/\u56db`, '一\n二\nE=mc\t"三"/四'],
  ['an apostrophe that needs no backslash', raw`It\'s`, "It's"],
  ['line breaks', '一\n二'],
  ['quotes', '什么是"惯性"，"力"、"质量"？'],
  ['Chinese quotes and signs', '“惯性”，“力”：区别、联系 {1：2}'],
])('a text with %s', (_name, written, read = written) => {
  expect(readModelJson(`{"title": "${written}", "subject": "物理"}`)).toEqual({ title: read, subject: '物理' });
  // The same where something else has to be mended.
  expect(readModelJson(`{"title": "${written}", "subject": "物理",}`)).toEqual({ title: read, subject: '物理' });
});

test.each(['我不知道', '$\\frac{1}{2}$ 和 {1,2}', ''])('no object in "%s"', (answer) => {
  expect(() => readModelJson(answer)).toThrow('回答中没有JSON');
});
