/*
 * Shows a sheet that teaches Markdown by example. The rows come from one constant table of
 * categories, and each row puts the raw syntax beside its result, which the Markdown renderer
 * draws unless the row brings a result of its own. showMarkdownHelp opens the sheet and passes its
 * handle down to the header.
 */
import ArrowForward from '@mui/icons-material/ArrowForward';
import FormatBold from '@mui/icons-material/FormatBold';
import FormatListBulleted from '@mui/icons-material/FormatListBulleted';
import FormatQuote from '@mui/icons-material/FormatQuote';
import Functions from '@mui/icons-material/Functions';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import Link from '@mui/icons-material/Link';
import Title from '@mui/icons-material/Title';
import type SvgIcon from '@mui/material/SvgIcon';
import type { ReactNode } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { CardStack } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';
import styles from './markdown_help_guide.module.css';

interface Category {
  title: string;
  Icon: typeof SvgIcon;
  /** The result is given only where the syntax itself would not show it. */
  examples: readonly [label: string, syntax: string, result?: ReactNode][];
}

const code = <code>行内代码</code>;
/**
 * Drawn as a figure, since the address in the row's syntax is only a word and leads to no picture.
 */
const picture = (
  <figure>
    <ImageOutlined />
    图片描述
  </figure>
);
/**
 * Has a text of its own, since the row's syntax carries a backslash before each dollar sign and is
 * therefore a different string.
 */
const formula = MarkdownStyleProvider.buildSupplementNoteMarkdown('$E = mc^2$');

/**
 * The order here is the order on the sheet. Titles are the React keys of the sections and labels
 * those of the rows, so no title may come twice, nor a label within one category. A \n is a real
 * line break in the syntax: '- 列表项\n- 列表项' is a list of two items.
 */
const categories: readonly Category[] = [
  {
    title: '文本格式化',
    Icon: FormatBold,
    examples: [
      ['粗体', '**粗体文本**'],
      ['斜体', '*斜体文本*'],
      ['删除线', '~~删除线文本~~'],
      ['高亮', '==高亮文本=='],
    ],
  },
  {
    title: '标题',
    Icon: Title,
    examples: [
      ['一级标题', '# 一级标题'],
      ['二级标题', '## 二级标题'],
      ['三级标题', '### 三级标题'],
    ],
  },
  {
    title: '列表',
    Icon: FormatListBulleted,
    examples: [
      ['无序列表', '- 列表项\n- 列表项'],
      ['有序列表', '1. 列表项\n2. 列表项'],
    ],
  },
  {
    title: '引用与代码',
    Icon: FormatQuote,
    examples: [
      ['引用', '> 引用文本'],
      ['行内代码', '`行内代码`', code],
      ['代码块', '```\n代码块\n```'],
    ],
  },
  {
    title: '链接与图片',
    Icon: Link,
    examples: [
      ['链接', '[链接文字](链接地址)'],
      ['图片', '![图片描述](图片地址)', picture],
    ],
  },
  {
    title: '数学公式',
    Icon: Functions,
    examples: [['行内公式', '\\$E = mc^2\\$', formula]],
  },
];

export function showMarkdownHelp(): void {
  navigator.sheet((sheet) => <MarkdownHelpGuide sheet={sheet} />, {
    heights: [0.85],
    label: 'Markdown 语法指南',
  });
}

/**
 * A row without a third entry has its syntax rendered: '**粗体文本**' appears once as typed and once
 * in bold. The row 图片 has one, so ?? takes the figure and the renderer never gets that syntax.
 */
function MarkdownHelpGuide({ sheet }: { sheet: OverlayHandle }) {
  return (
    <>
      <SheetHeader title="Markdown 语法指南" sheet={sheet} />
      <CardStack>
        <section className={styles.card}>
          <h3>
            <InfoOutlined />
            什么是Markdown?
          </h3>
          <p>Markdown是一种轻量级标记语言，让您使用易读易写的纯文本格式编写文档，然后转换成有效的HTML文档。</p>
        </section>
        {categories.map(({ title, Icon, examples }) => (
          <section key={title} className={styles.card}>
            <h3>
              <Icon />
              {title}
            </h3>
            {examples.map(([label, syntax, result]) => (
              <div key={label} className={styles.example}>
                <small>{label}</small>
                <div className={styles.syntax}>{syntax}</div>
                <ArrowForward />
                <div className={styles.result}>
                  {result ?? MarkdownStyleProvider.buildSupplementNoteMarkdown(syntax)}
                </div>
              </div>
            ))}
          </section>
        ))}
        <section className={styles.tip}>
          <LightbulbOutlined />
          <p>提示：您可以随时点击工具栏上的按钮来快速插入Markdown格式。</p>
        </section>
      </CardStack>
    </>
  );
}
