import 'katex/dist/katex.min.css';
import { lexer } from 'marked';
import { memo } from 'react';
import Markdown from 'react-markdown';
import katex from 'rehype-katex';
import gfm from 'remark-gfm';
import math from 'remark-math';

const remarkPlugins = [gfm, math];
const rehypePlugins = [katex];

/** The package as it comes. */
export const WholeMarkdown = memo(({ text }: { text: string }) => (
  <Markdown remarkPlugins={remarkPlugins} rehypePlugins={rehypePlugins}>
    {text}
  </Markdown>
));

/** As a careful user of the package shows a growing text: cut at its blocks, so that only the last one is drawn anew. */
export const BlockwiseMarkdown = ({ text }: { text: string }) =>
  lexer(text).map(({ raw }, index) => {
    // biome-ignore lint/suspicious/noArrayIndexKey: blocks only join at the end
    return <WholeMarkdown key={index} text={raw} />;
  });
