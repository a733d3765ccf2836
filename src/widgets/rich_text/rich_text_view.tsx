import { lazy, Suspense } from 'react';
import type { RichTextFieldProps } from './rich_text_field';

const RichTextField = lazy(async () => ({ default: (await import('./rich_text_field')).RichTextField }));

/** Shows a rich text. The editor beneath it is loaded with the first one. */
export function RichTextView(props: Pick<RichTextFieldProps, 'content' | 'className' | 'ref'>) {
  return (
    <Suspense>
      <RichTextField {...props} isReadOnly />
    </Suspense>
  );
}
