import Embed from 'quill/blots/embed.js';
import { log } from '@/base/log';
import { embedClasses } from '@/models/documents/embed_classes';
import { formulaSource, type RichTextOperation, readRichText } from '@/models/rich_text';
import { renderFormula } from '../katex/katex_renderer';
import styles from './embeds.module.css';

/** An embed whose stored value is a text. All are inline for the editor; the larger ones only look like blocks. */
abstract class TextEmbed extends Embed {
  declare domNode: HTMLElement;
  static override tagName = 'SPAN';

  static override value(node: HTMLElement): string | null {
    return node.dataset.value ?? null;
  }

  /** The base class would turn an empty text into true. */
  override value(): Record<string, string> {
    return { [this.statics.blotName]: this.domNode.dataset.value! };
  }

  /** A cursor outside the embed's own text nodes can cost a composed word its first letter. */
  override position(index: number): [Node, number] {
    return index > 0 ? [this.rightGuard, 1] : [this.leftGuard, 0];
  }

  /**
   * What is typed beside an embed the browser writes into its guards or, where a word replaces a whole text, in their
   * place. All of it is taken out at once: the editor would do so for each composed letter, and move the cursor.
   */
  override update(_mutations: MutationRecord[], context: Record<string, unknown>): void {
    const { domNode, leftGuard, contentNode, rightGuard } = this;
    const nodes = [...domNode.childNodes];
    const place = nodes.includes(contentNode) ? nodes.indexOf(contentNode) : nodes.length;
    leftGuard.data = textOf(nodes.slice(0, place));
    rightGuard.data = textOf(nodes.slice(place + 1));
    domNode.replaceChildren(leftGuard, contentNode, rightGuard);
    // Keyboards that delete without a key take a part of the embed, and mean all of it.
    const isDeleted = !leftGuard.data || !rightGuard.data;
    for (const guard of [leftGuard, rightGuard]) {
      if (/[^\uFEFF]/.test(guard.data)) context.range = this.restore(guard);
      else guard.data = '\uFEFF';
    }
    if (isDeleted) {
      context.range = this.restore(leftGuard);
      this.remove();
    }
  }

  /** What is copied: other applications read the text, this one the attribute. */
  html(): string {
    const node = this.domNode.cloneNode() as HTMLElement;
    node.textContent = this.plainText(node.dataset.value!);
    return node.outerHTML;
  }

  protected plainText(_value: string): string {
    return '';
  }
}

export class LaTexFormulaEmbed extends TextEmbed {
  static override blotName = 'latex';
  static override className = embedClasses.latex;

  static override create(value: string): HTMLElement {
    const node = createNode(`${LaTexFormulaEmbed.className} ${styles.block}`, value);
    const source = formulaSource(value);
    const error = drawFormula(node, source, false);
    if (error === null) return node;
    log('LaTeX渲染错误: ', error);
    node.append(textElement(styles.failure!, '公式渲染失败'), textElement(styles.source!, `$$${source}$$`));
    return node;
  }

  protected override plainText(value: string): string {
    return `$$${formulaSource(value)}$$`;
  }
}

export class LaTexInlineFormulaEmbed extends TextEmbed {
  static override blotName = 'latex-inline';
  static override className = embedClasses['latex-inline'];

  static override create(value: string): HTMLElement {
    const node = createNode(`${LaTexInlineFormulaEmbed.className} ${styles.inline}`, value);
    const source = formulaSource(value);
    const error = drawFormula(node, source, true);
    if (error === null) return node;
    log('行内LaTeX渲染错误: ', error);
    node.append(textElement(styles.source!, `$${source}$`));
    return node;
  }

  protected override plainText(value: string): string {
    return `$${formulaSource(value)}$`;
  }
}

export class DividerEmbed extends TextEmbed {
  static override blotName = 'divider';
  static override className = embedClasses.divider;

  static override create(value: string): HTMLElement {
    return createNode(`${DividerEmbed.className} ${styles.divider}`, value);
  }
}

/** Keeps a whole operation that this application can't show, so that saving the document loses nothing. */
export class UnknownEmbed extends TextEmbed {
  static override blotName = 'unknown';
  static override className = embedClasses.unknown;

  /** Pasted text may carry anything under this class. */
  static override value(node: HTMLElement): string | null {
    const { value = '' } = node.dataset;
    try {
      readRichText(`[${value}]`);
      return value;
    } catch {
      return null;
    }
  }

  static override create(value: string): HTMLElement {
    const [{ insert }] = readRichText(`[${value}]`) as [RichTextOperation];
    const [kind, content] = Object.entries(insert)[0]!;
    const text = typeof content === 'string' ? content : JSON.stringify(content);
    const node = createNode(`${UnknownEmbed.className} ${styles.unknown}`, value);
    node.textContent = `不支持的内容类型: ${kind} ${content == null ? '' : `(${text})`}`;
    return node;
  }
}

const textOf = (nodes: Node[]) => nodes.map((node) => node.textContent).join('');

function createNode(className: string, value: string): HTMLElement {
  const node = document.createElement('span');
  node.className = className;
  node.dataset.value = value;
  return node;
}

/** Gives the reason why a formula could not be drawn. */
function drawFormula(node: HTMLElement, source: string, isInline: boolean): string | null {
  const formula = renderFormula(source, isInline);
  if ('error' in formula) return formula.error;
  // The renderer writes this HTML and escapes the formula's text.
  node.innerHTML = formula.__html;
  return null;
}

function textElement(className: string, text: string): HTMLElement {
  const element = document.createElement('span');
  element.className = className;
  element.textContent = text;
  return element;
}
