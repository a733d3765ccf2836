import { useRef } from 'react';
import { useBackGuard, usePage } from './page_context';
import { useKey } from './use_key';

/** Stands on a page while the student picks or searches there: Escape and the back key then end that, not the page. */
export function EndedByBack({ end }: { end: () => void }) {
  const page = usePage();
  const place = useRef<HTMLElement>(null);
  useBackGuard(() => {
    end();
    return false;
  });
  useKey(place, 'Escape', (event) => {
    event.preventDefault();
    void page.back();
  });
  return <i ref={place} hidden />;
}
