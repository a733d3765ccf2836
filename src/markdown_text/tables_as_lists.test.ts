/*
 * Compares the whole string that `tablesAsLists` gives back, so line breaks around a table count
 * as much as its items: two columns, empty cells, bars in formulas, tables without a head, HTML
 * and fenced code.
 */
import { expect, test } from 'vitest';
import { tablesAsLists } from './tables_as_lists';

test.each([
  ['| 物质 | 密度(g/cm³) |\n| --- | --- |\n| 水 | 1.0 |\n| | 0.8 |', '物质：密度(g/cm³)\n- **水**：1.0\n- 0.8'],
  [
    '比较：\n| 项目 | 光反应 | 暗反应 |\n|---|---|---|\n| 场所 | 薄膜 | $a|b$ |\n| 条件 | | 酶 |\n\n完',
    '比较：\n- 项目：**场所**\n  - 光反应：薄膜\n  - 暗反应：$a|b$\n- 项目：**条件**\n  - 暗反应：酶\n\n完',
  ],
  ['| 1 | 2 |\n| 3 | 4 |', '- 1，2\n- 3，4'],
  ['甲<table><tr><td>1</td><td>2</td></tr></table>乙', '甲\n- 1，2\n乙'],
  ['```\n| a | b |\n|---|---|\n| 1 | 2 |\n```\n无表', '```\n| a | b |\n|---|---|\n| 1 | 2 |\n```\n无表'],
])('%j', (markdown, expected) => {
  expect(tablesAsLists(markdown)).toBe(expected);
});
