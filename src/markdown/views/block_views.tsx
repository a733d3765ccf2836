import CheckBox from '@mui/icons-material/CheckBox';
import CheckBoxOutlineBlank from '@mui/icons-material/CheckBoxOutlineBlank';
import RadioButtonChecked from '@mui/icons-material/RadioButtonChecked';
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked';
import type { ReactNode } from 'react';
import styles from './markdown.module.css';

/** One that follows other text in its paragraph keeps a distance from it. */
export function HeadingView(props: { level: number; isFirst: boolean; children: ReactNode }) {
  const { level, isFirst, children } = props;
  const Heading = `h${level}` as 'h1';
  return (
    <>
      <Heading className={isFirst ? styles.heading : `${styles.heading} ${styles.laterHeading}`}>{children}</Heading>
      {level === 1 && <div className={styles.rule} />}
    </>
  );
}

/** An item with its number, or with a bullet. */
export function ListItemView({ number, children }: { number: string | null; children: ReactNode }) {
  return (
    <div className={styles.listItem}>
      {number === null ? <span className={styles.bullet} /> : <span className={styles.number}>{number}.</span>}
      {children}
    </div>
  );
}

/** A box or a ring with its label. It shows what the text says; a tap doesn't change it. */
export function ChoiceView(props: { isRound: boolean; isChosen: boolean; children: ReactNode }) {
  const { isRound, isChosen, children } = props;
  const [Chosen, Open] = isRound ? [RadioButtonChecked, RadioButtonUnchecked] : [CheckBox, CheckBoxOutlineBlank];
  const Icon = isChosen ? Chosen : Open;
  return (
    <div className={styles.listItem}>
      <Icon
        className={styles.choice}
        color={isChosen ? 'primary' : 'action'}
        titleAccess={isChosen ? '已选' : '未选'}
      />
      {children}
    </div>
  );
}

interface TableCell {
  isShort: boolean;
  view: ReactNode;
}

/** A table that scrolls sideways where it doesn't fit even with its long cells broken into lines. */
export function TableView({ hasHeader, rows }: { hasHeader: boolean; rows: (TableCell | null)[][] }) {
  return (
    <div className={styles.tableBox}>
      <table className={hasHeader ? styles.headedTable : styles.table}>
        <tbody>{rows.map((cells, row) => tableRow(row, cells, hasHeader && row === 0))}</tbody>
      </table>
    </div>
  );
}

/** One without any text, such as the line below the header, has nothing to be read out. */
const tableRow = (key: number, cells: (TableCell | null)[], isHeader: boolean) => (
  <tr key={key} aria-hidden={cells.every((cell) => cell === null) || undefined}>
    {cells.map((cell, column) => tableCell(column, cell, isHeader ? 'columnheader' : undefined))}
  </tr>
);

const tableCell = (key: number, cell: TableCell | null, role?: 'columnheader') => (
  <td key={key} role={role} className={cell && !cell.isShort ? styles.longCell : undefined}>
    {cell?.view}
  </td>
);
