/*
 * Supplies the drawing functions that a Markdown config can carry for formulas, code, pictures and
 * highlighted words. The span views call them through the config and wrap the result in an element
 * of their own, so these functions settle only the look.
 */
import ImageNotSupportedOutlined from '@mui/icons-material/ImageNotSupportedOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import type { ReactNode } from 'react';
import { log } from '@/base/log';
import { Formula } from '@/widgets/katex/formula';
import { NetworkImage } from './network_image';
import styles from './render_builders.module.css';
import type { TutorMarkdownConfig } from './tutor_markdown_config';

function latexBuilder(tex: string, isInline: boolean): ReactNode {
  // Formula gets this as its fallback: the reader then sees the raw TeX, and the log tells whether
  // it was inline or a block.
  const unreadable = (error: string) => {
    log(`LaTeX渲染错误 (${isInline ? 'inline' : 'block'}): ${error} 原始文本: "${tex}"`);
    return <span className={styles.unreadable}>{tex}</span>;
  };
  const view = <Formula tex={tex} isInline={isInline} fallback={unreadable} />;
  return isInline ? view : <div className={styles.formulaBox}>{view}</div>;
}

const codeBuilder = (language: string, code: string): ReactNode => (
  <div className={styles.codeBox}>
    {language !== '' && <div className={styles.language}>{language}</div>}
    <div className={styles.code}>{code}</div>
  </div>
);

/**
 * NetworkImage remembers that a picture failed. The address as key gives a changed address a new
 * component, which starts loading afresh instead of inheriting that state.
 */
const imageBuilder = (address: string): ReactNode => (
  <NetworkImage
    key={address}
    address={address}
    className={styles.picture}
    whileLoading={
      <div className={styles.noPicture}>
        <CircularProgress size={32} thickness={2} color="inherit" aria-hidden />
      </div>
    }
    whenFailed={
      <div className={styles.noPicture}>
        <ImageNotSupportedOutlined sx={{ fontSize: 40 }} />
      </div>
    }
  />
);

/** How all views of the application draw formulas, code and pictures. */
export const renderBuilders = { latexBuilder, codeBuilder, imageBuilder } satisfies Partial<TutorMarkdownConfig>;

/** The marked words of answers and cards. */
export const highlightBuilder = (text: ReactNode): ReactNode => <span className={styles.chip}>{text}</span>;
