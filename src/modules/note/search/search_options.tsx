/*
 * Draws the advanced options as chips: the places to search, the sort key and the direction. It
 * holds no state; a tap calls the controller, and the observed values bring the new look. The
 * names and keys of the orders are exported, and the sort menu above the results is built from the
 * same ones.
 */
import Check from '@mui/icons-material/Check';
import RadioButtonChecked from '@mui/icons-material/RadioButtonChecked';
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked';
import Sort from '@mui/icons-material/Sort';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import type { SearchScope } from '@/data/note/note_queries';
import { Chip } from '@/widgets/chips';
import type { NoteSearchController } from './note_search_controller';
import styles from './search_options.module.css';
import type { SortKey } from './search_order';

/**
 * These chips switch independently, so several places can be on at once, while of the sort keys
 * exactly one is chosen.
 */
const scopes: readonly [keyof SearchScope, string][] = [
  ['searchTitle', '标题'],
  ['searchContent', '内容'],
  ['searchKeywords', '关键词'],
  ['searchTags', '标签'],
];

/**
 * The record type demands a name for each `SortKey`, so a new key does not compile without one.
 * The order written here is the order on screen.
 */
export const sortNames: Readonly<Record<SortKey, string>> = { relevance: '相关性', date: '日期', title: '标题' };
/**
 * `Object.keys` is typed as plain strings, hence the cast; it holds as long as `sortNames` has no
 * other keys.
 */
export const sortKeys = Object.keys(sortNames) as SortKey[];

const primary = 'var(--mui-palette-primary-main)';

/** Where the search looks, and in which order it shows what it finds. */
export const SearchOptions = observer(({ search }: { search: NoteSearchController }) => {
  const { showAdvancedSearch, scope, sortBy, isAscending } = search;
  // The choices live in the controller, so hiding the options loses none of them.
  if (!showAdvancedSearch) return null;
  return (
    <div className={styles.options}>
      <Row title="搜索范围">
        {scopes.map(([part, name]) => (
          <Chip key={part} color={primary} isChosen={scope[part]} onTap={() => search.toggleScope(part)}>
            {scope[part] && <Check />}
            {name}
          </Chip>
        ))}
      </Row>
      <Row title="排序方式">
        {sortKeys.map((key) => (
          <Chip key={key} color={primary} isChosen={key === sortBy} onTap={() => search.setSortBy(key)}>
            {key === sortBy ? <RadioButtonChecked /> : <RadioButtonUnchecked />}
            {sortNames[key]}
          </Chip>
        ))}
        <Chip onTap={search.toggleSortDirection}>
          <Sort className={isAscending ? styles.direction : `${styles.direction} ${styles.turned}`} />
          {isAscending ? '升序' : '降序'}
        </Chip>
      </Row>
    </div>
  );
});

function Row({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className={styles.row}>
      <span>{title}</span>
      {children}
    </div>
  );
}
