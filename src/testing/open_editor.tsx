import type Quill from 'quill/core.js';
import { render } from 'vitest-browser-react';
import type { RichText } from '@/models/rich_text';
import { RichTextField } from '@/widgets/rich_text/rich_text_field';
import { AppTheme } from '@/widgets/theme/app_theme';

/** Shows a document in the rich text editor, which gets the focus. */
export async function openEditor(content: RichText): Promise<Quill> {
  let quill!: Quill;
  await render(
    <AppTheme mode="light">
      <RichTextField
        ref={(value) => {
          quill = value ?? quill;
        }}
        content={content}
      />
    </AppTheme>,
  );
  quill.focus();
  return quill;
}
