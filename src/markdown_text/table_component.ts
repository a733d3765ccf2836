import type { TextScan } from './text_scan';
import type { MarkdownComponent } from './types';

const framedRow = /^ *\|.*\| *$/;
const opensWithBar = /^ *\|/;
const separatorRow = /^[-:| ]*-[-:| ]*$/;
const separatorCell = /^:?-*:?$/;
const headerSeparator = /^\|.*?\|\n\|-[-\\ |]*?-\|$/m;
const emptyCell = /^(:?--+:?)?$/;
/** A mark that holds bars, its own or one in its passage, must not be torn. */
const markWithBar = /\|\|\||hp\^h-(?:(?!hs\^h-).)*\|/;

/** Two lines or more between bars. With a line of dashes below its head, a table may lack the bars around its rows. */
export const TableMd: MarkdownComponent = {
  name: 'TableMd',
  isBlock: true,
  openings: '',
  read(scan, at, nesting) {
    const { rows, isSeparated } = readRows(scan, at);
    if (rows.length < 2) return null;
    const { end } = rows.at(-1)!;
    const source = scan.text.slice(at, end);
    const columns = rows.reduce((most, { cells }) => Math.max(most, cells.length), 0);
    const filled = rows.reduce((sum, { cells }) => sum + cells.length, 0);
    // One very long row among thousands of short ones would need more cells than a page can hold.
    if (rows.length * columns > 10 * filled + 1000) return { end, content: { kind: 'indented', spans: [source] } };
    const shown = rows.map(({ cells }, row) =>
      Array.from({ length: columns }, (_, column) => {
        const text = cells[column] ?? '';
        const isEmpty = emptyCell.test(text) || (isSeparated && row === 1 && separatorCell.test(text));
        return isEmpty ? null : nesting.nested(text, 'inlineComponents');
      }),
    );
    return { end, content: { kind: 'table', hasHeader: headerSeparator.test(source.trim()), rows: shown } };
  },
};

interface Row {
  readonly line: string;
  readonly cells: readonly string[];
  readonly end: number;
}

function readRows(scan: TextScan, at: number): { rows: Row[]; isSeparated: boolean } {
  const rows: Row[] = [];
  const head = readRow(scan, at);
  const isSeparated = head !== null && separatorRow.test(readRow(scan, head.end + 1)?.line ?? '');
  const isRow = ({ line, cells }: Row) => {
    // "|a||b|" may be a product; a cell is left empty only in what is a table for certain.
    if (framedRow.test(line)) return isSeparated || (cells.length > 0 && !cells.includes(''));
    const isLikeHead = !opensWithBar.test(head!.line) && cells.length === head!.cells.length;
    return isSeparated && (isLikeHead || opensWithBar.test(line)) && !markWithBar.test(line);
  };
  for (let row = head; row && isRow(row); row = readRow(scan, row.end + 1)) rows.push(row);
  return { rows, isSeparated };
}

/** A line with bars. Those in formulas and in code, and escaped ones, part nothing. */
function readRow(scan: TextScan, start: number): Row | null {
  const lineEnd = scan.text.indexOf('\n', start);
  const end = lineEnd < 0 ? scan.text.length : lineEnd;
  const line = scan.text.slice(start, end);
  const cells: string[] = [];
  let cell = 0;
  for (let bar = line.indexOf('|'); bar >= 0; bar = line.indexOf('|', bar + 1)) {
    if (line[bar - 1] === '\\' || scan.literalAround(start + bar)) continue;
    cells.push(line.slice(cell, bar).trim());
    cell = bar + 1;
  }
  if (cell === 0) return null;
  cells.push(line.slice(cell).trim());
  if (cells[0] === '') cells.shift();
  if (cells.at(-1) === '') cells.pop();
  return { line, cells, end };
}
