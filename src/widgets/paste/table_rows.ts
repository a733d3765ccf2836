import Delta, { type Op } from 'quill-delta';
import type { PageStyles } from './page_styles';

interface TableRow {
  readonly row: HTMLTableRowElement;
  /** Null where a cell reaches in from above or from the left: its text stands only once. */
  readonly cells: (HTMLTableCellElement | null)[];
}

/** The rows that can be seen, each with the same columns. */
export function readTableRows(table: HTMLTableElement, styles: PageStyles): TableRow[] {
  /** How many more rows a cell reaches down, by its columns. */
  const covered: number[] = [];
  const placed = [...table.rows]
    .filter((row) => !styles.isUnseen(row) && !(row.parentElement && styles.isUnseen(row.parentElement)))
    .map((row) => {
      const cells = new Map<number, HTMLTableCellElement>();
      let column = 0;
      let isAlone = row.cells.length < 2;
      const skipCovered = () => {
        for (; covered[column]; column++) {
          covered[column]!--;
          isAlone = false;
        }
      };
      for (const cell of row.cells) {
        if (styles.isUnseen(cell)) continue;
        skipCovered();
        cells.set(column, cell);
        for (const end = column + cell.colSpan; column < end; column++) covered[column] = cell.rowSpan - 1;
      }
      while (column < covered.length) {
        skipCovered();
        column++;
      }
      return { row, cells, isAlone };
    });
  // Where no cell begins there is no column, however far the others claim to reach.
  const columns = [...new Set(placed.flatMap(({ cells }) => [...cells.keys()]))].sort((one, other) => one - other);
  return placed.map(({ row, cells, isAlone }) => ({
    row,
    cells: isAlone ? [...cells.values()] : columns.map((column) => cells.get(column) ?? null),
  }));
}

/** A row as a line of text, as in the tables of answers. */
export function contentOfRow(cells: readonly Op[][]): Op[] {
  const row = new Delta();
  for (const cell of cells) {
    row.insert('| ');
    for (const { insert, attributes } of cell) row.insert(insert!, attributes);
    if (cell.length > 0) row.insert(' ');
  }
  return row.insert('|').ops;
}
