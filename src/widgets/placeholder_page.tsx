import type { PageDefinition } from '@/core/navigator';
import { AppPage, MenuSpace } from './app_page';
import { EmptyState } from './empty_state';

/** Stands for a page whose feature is not built yet, and says so. */
export function placeholder(title: string, isInDrawer = false): () => Promise<PageDefinition> {
  const view = () => (
    <AppPage title={title} leading={isInDrawer ? <MenuSpace /> : undefined}>
      <EmptyState title={title} text="此功能尚未开放" />
    </AppPage>
  );
  return async () => ({ view });
}
