import { type ReactNode, useEffect, useState } from 'react';
import { log } from '@/base/log';
import styles from './formula.module.css';

type Renderer = typeof import('./katex_renderer');

let renderer: Renderer | null = null;
let loading: Promise<Renderer> | null = null;

/** Loads the renderer with its styles and fonts, which the first page does without. */
export function loadFormulaRenderer(): Promise<Renderer> {
  loading ??= import('./katex_renderer').then(
    (module) => {
      renderer = module;
      return module;
    },
    (error) => {
      loading = null;
      throw error;
    },
  );
  return loading;
}

/**
 * Formulas up to this length fit into any line, also where texts have twice their size. A note has thousands of them, and
 * each box that scrolls takes time.
 */
const fittingLength = 8;

interface FormulaProps {
  tex: string;
  isInline: boolean;
  /** Takes the place of a formula that can't be read. */
  fallback: (error: string) => ReactNode;
}

/** A formula; one that is too wide scrolls sideways. */
export function Formula(props: FormulaProps) {
  return renderer ? <DrawnFormula {...props} renderer={renderer} /> : <AwaitedFormula {...props} />;
}

function DrawnFormula({ tex, isInline, fallback, renderer }: FormulaProps & { renderer: Renderer }) {
  const formula = renderer.renderFormula(tex, isInline);
  if ('error' in formula) return fallback(formula.error);
  const form = isInline ? styles.inline : styles.display;
  return (
    <span
      className={tex.length > fittingLength ? `${form} ${styles.wide}` : form}
      role="img"
      aria-label={tex}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the renderer writes this HTML and escapes the formula's text
      dangerouslySetInnerHTML={formula}
    />
  );
}

function AwaitedFormula(props: FormulaProps) {
  const [loaded, setLoaded] = useState<Renderer | null>(null);
  useEffect(() => {
    let isShown = true;
    loadFormulaRenderer().then(
      (module) => isShown && setLoaded(module),
      (error) => log('❌ 公式组件加载失败: ', error),
    );
    return () => {
      isShown = false;
    };
  }, []);
  return loaded ? <DrawnFormula {...props} renderer={loaded} /> : <span className={styles.awaited}>{props.tex}</span>;
}
