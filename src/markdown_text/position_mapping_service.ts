import { log } from '@/base/log';
import { markdownToPlainText } from './markdown_plain_text';

interface ComponentInfo {
  readonly text: string;
  readonly start: number;
}

/**
 * What an interactive view shows: its paragraphs and components with their Markdown and their place in the text.
 * Traces a selection back to the source. All offsets are UTF-16 units of the normalised text.
 */
export class PositionMappingService {
  readonly #components = new Map<string, ComponentInfo>();

  registerComponent(id: string, text: string, start: number): void {
    this.#components.set(id, { text, start });
  }

  getGlobalPosition(id: string, localOffset: number): number | null {
    const component = this.#components.get(id);
    if (!component) {
      log(`组件ID不存在: ${id}`);
      return null;
    }
    const result = component.start + localOffset;
    log(`计算全局位置: 组件起始位置 ${component.start} + 局部位置 ${localOffset} = ${result}`);
    return result;
  }

  /** Whether the selected text stands in the component, as Markdown or as it is read. */
  validateComponent(id: string, text: string): boolean {
    const component = this.#components.get(id);
    if (!component) {
      log(`组件ID验证失败: ${id} 不存在`);
      return false;
    }
    if (component.text.includes(text) || markdownToPlainText(component.text).includes(text)) {
      log(`验证成功: 组件 ${id} 包含文本 "${text}"`);
      return true;
    }
    log(`组件ID验证失败: ${id} 不包含文本 "${text}"`);
    return false;
  }

  /** The first component that holds the text, else the one that shares the most characters, if more than half. */
  findComponentByText(text: string): string | null {
    if (text === '') return null;
    let best: string | null = null;
    let bestCount = 0;
    for (const [id, component] of this.#components) {
      if (component.text.includes(text)) {
        log(`发现完全匹配: 组件 ${id}`);
        return id;
      }
      const plain = markdownToPlainText(component.text);
      if (plain.includes(text)) {
        log(`发现纯文本匹配: 组件 ${id}`);
        return id;
      }
      const count = countCommonChars(plain, text);
      if (count > bestCount) {
        best = id;
        bestCount = count;
      }
    }
    if (bestCount > text.length / 2) {
      log(`找到部分匹配: 组件 ${best} 与文本 "${text}" 有 ${bestCount} 个字符重叠`);
      return best;
    }
    log(`没有找到包含文本 "${text}" 的组件`);
    return null;
  }
}

/** How many distinct UTF-16 units two texts share. */
function countCommonChars(first: string, second: string): number {
  const units = new Set(first.split(''));
  return [...new Set(second.split(''))].filter((unit) => units.has(unit)).length;
}
