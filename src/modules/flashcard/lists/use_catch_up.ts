import { reaction } from 'mobx';
import { useEffect } from 'react';
import { navigator } from '@/core/navigator';
import { usePage } from '@/widgets/navigation/page_context';

interface CardList {
  readonly hasLoaded: boolean;
  /** Grows with every write of cards or notes. */
  readonly changes: number;
  /** Reads the list again if it may have changed. */
  catchUp(): void;
}

/** Keeps a list up to date while its page is on top, and from the moment when it opens or is back there. */
export function useCatchUp(list: CardList): void {
  const page = usePage();
  useEffect(() => {
    const seen = () => (navigator.topPage === page && list.hasLoaded ? list.changes : null);
    return reaction(seen, (changes) => changes !== null && list.catchUp(), { fireImmediately: true });
  }, [list, page]);
}
