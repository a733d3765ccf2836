import { Suspense } from 'react';
import { lazyPart } from '../failure_boundary';
import type { RichTextFieldProps } from './rich_text_field';

const RichTextField = lazyPart(async () => (await import('./rich_text_field')).RichTextField);

/** Shows a rich text. The editor beneath it is loaded with the first one. */
export function RichTextView(props: Pick<RichTextFieldProps, 'content' | 'className' | 'ref'>) {
  return (
    <Suspense>
      <RichTextField {...props} isReadOnly />
    </Suspense>
  );
}
