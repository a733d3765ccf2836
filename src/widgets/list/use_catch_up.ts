import { reaction } from 'mobx';
import { useEffect } from 'react';
import { navigator } from '@/core/navigator';
import { usePage } from '../navigation/page_context';

interface CatchingUpList {
  readonly hasLoaded: boolean;
  /** Grows with every write that the list should follow at once; the others wait until its page is back on top. */
  readonly changes?: number;
  /** Reads the list again if it may have changed. */
  catchUp(): unknown;
}

/** Keeps a list up to date from the moment when its page opens or is back on top. */
export function useCatchUp(list: CatchingUpList): void {
  const page = usePage();
  useEffect(() => {
    const seen = () => (navigator.topPage === page && list.hasLoaded ? (list.changes ?? 0) : null);
    return reaction(seen, (changes) => changes !== null && void list.catchUp(), { fireImmediately: true });
  }, [list, page]);
}
