import { useCallback } from 'react';
import { useBackGuard } from './page_context';

/** Stands on a page while the student picks or searches there: the back key ends that before it leaves the page. */
export function EndedByBack({ end }: { end: () => void }): null {
  useBackGuard(
    useCallback(() => {
      end();
      return false;
    }, [end]),
  );
  return null;
}
