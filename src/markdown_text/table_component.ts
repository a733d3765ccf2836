import type { TextScan } from './text_scan';
import type { MarkdownComponent } from './types';

const row = /^ *\|.*\| *$/;
const separatorRow = /^[-:| ]*-[-:| ]*$/;
const headerSeparator = /^\|.*?\|\n\|-[-\\ |]*?-\|$/m;
const emptyCell = /^(:?--+:?)?$/;

/** Two lines or more between bars. */
export const TableMd: MarkdownComponent = {
  name: 'TableMd',
  isBlock: true,
  openings: '',
  read(scan, at, nesting) {
    const { lines, end } = readRows(scan, at);
    if (lines.length < 2) return null;
    const source = scan.text.slice(at, end);
    const columns = lines.reduce((most, cells) => Math.max(most, cells.length), 0);
    const filled = lines.reduce((sum, cells) => sum + cells.length, 0);
    // One very long row among thousands of short ones would need more cells than a page can hold.
    if (lines.length * columns > 10 * filled + 1000) return { end, content: { kind: 'indented', spans: [source] } };
    const rows = lines.map((cells) =>
      Array.from({ length: columns }, (_, column) => {
        const text = cells[column] ?? '';
        return emptyCell.test(text) ? null : nesting.nested(text, 'inlineComponents');
      }),
    );
    return { end, content: { kind: 'table', hasHeader: headerSeparator.test(source.trim()), rows } };
  },
};

function readRows(scan: TextScan, at: number): { lines: string[][]; end: number } {
  const lines: string[][] = [];
  let end = at;
  let isSeparated = false;
  for (let start = at; start <= scan.text.length; start = end + 1) {
    const lineEnd = scan.text.indexOf('\n', start);
    const line = scan.text.slice(start, lineEnd < 0 ? undefined : lineEnd);
    if (!row.test(line)) break;
    const cells = readCells(scan, start, line);
    isSeparated ||= lines.length === 1 && separatorRow.test(line);
    // "|a||b|" may be a product; a cell is left empty only in what is a table for certain.
    if (cells.length === 0 || (!isSeparated && cells.includes(''))) break;
    lines.push(cells.map((cell) => cell.trim()));
    end = start + line.length;
  }
  return { lines, end };
}

/** Bars in formulas and in code, and escaped ones, part nothing. */
function readCells(scan: TextScan, start: number, line: string): string[] {
  const cells: string[] = [];
  let cell = line.indexOf('|') + 1;
  for (let bar = line.indexOf('|', cell); bar >= 0; bar = line.indexOf('|', bar + 1)) {
    if (line[bar - 1] === '\\' || scan.literalAround(start + bar)) continue;
    cells.push(line.slice(cell, bar));
    cell = bar + 1;
  }
  return cells;
}
