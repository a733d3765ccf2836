import { log } from '@/base/log';
import type { ValueMap } from '@/models/map_values';

/** The records of a list. A row that cannot be read is logged and left out: it must not hide all others. */
export function readRows<Row extends ValueMap, T>(table: string, rows: readonly Row[], read: (row: Row) => T): T[] {
  const records: T[] = [];
  for (const row of rows) {
    try {
      records.push(read(row));
    } catch (error) {
      log(`❌ 跳过无法读取的一行: ${table} ID=${row.id}, 错误=`, error);
    }
  }
  return records;
}
