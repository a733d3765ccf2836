import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { smallDatabase } from '@/platform/small_database';

// Small, and loaded by itself: the first notes wait longest for the databases, so these get ready while this thread still
// reads the rest of the application in.
const databases = new BrowserDatabaseFactory();
void smallDatabase();
void import('./main').then(({ main }) => main(databases));
