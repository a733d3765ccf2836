import { type ComponentProps, useRef } from 'react';
import { useFieldHeight } from '@/widgets/use_field_height';

/** A field for typed text that is as high as the text. */
export function GrowingField(props: ComponentProps<'textarea'>) {
  const field = useRef<HTMLTextAreaElement>(null);
  useFieldHeight(field);
  return <textarea ref={field} translate="no" data-shown="as-typed" rows={1} {...props} />;
}
