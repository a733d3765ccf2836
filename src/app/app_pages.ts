import type { RouteEntry } from '@/core/route_table';
import { features } from './features';

/** Real notes of all subjects in every form of Markdown view. */
const developmentPage: RouteEntry = {
  name: '/gallery',
  load: async () => ({ view: (await import('@/markdown/gallery/markdown_gallery_page')).MarkdownGalleryPage }),
};

const shell: RouteEntry = {
  name: '/',
  load: async () => ({ view: (await import('./navigation_screen')).NavigationScreen }),
};

/** The one table of named pages. Every page loads on demand. */
export const appPages: readonly RouteEntry[] = [
  shell,
  ...features.flatMap(({ routes = [] }) => routes),
  ...(import.meta.env.DEV ? [developmentPage] : []),
];
