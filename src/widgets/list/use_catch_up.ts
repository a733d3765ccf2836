import { useEffect } from 'react';
import { navigator } from '@/core/navigator';
import { usePage } from '../navigation/page_context';
import type { ListPages } from './list_pages';

/** Keeps a list up to date while its page is on top. What is written while it is covered is read when it is seen again. */
export function useCatchUp(list: Pick<ListPages<never>, 'catchUpWhile'>): void {
  const page = usePage();
  useEffect(() => list.catchUpWhile(() => navigator.topPage === page), [list, page]);
}
