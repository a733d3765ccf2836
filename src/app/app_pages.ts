import type { RouteEntry } from '@/core/route_table';
import { features } from './features';
import { NavigationScreen } from './navigation_screen';

/** Real notes of all subjects in every form of Markdown view. */
const developmentPage: RouteEntry = {
  name: '/gallery',
  load: async () => ({ view: (await import('@/markdown/gallery/markdown_gallery_page')).MarkdownGalleryPage }),
};

const mainPage: RouteEntry = { name: '/', load: async () => ({ view: NavigationScreen }) };

/** The one table of named pages. Every page but the first loads on demand. */
export const appPages: readonly RouteEntry[] = [
  mainPage,
  ...features.flatMap(({ routes = [] }) => routes),
  ...(import.meta.env.DEV ? [developmentPage] : []),
];
