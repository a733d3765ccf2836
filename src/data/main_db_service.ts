import type { Database, DatabaseExecutor } from '@/platform/database/database';
import { BaseDbService } from './base_db_service';
import { DatabaseSchemaManager } from './database_schema_manager';

/**
 * The base of the stores that share the main database. Its tables and their upgrades lie in `schema/`. Only the first
 * store to open the file runs its steps, so a store may add to these but not leave them out.
 */
export abstract class MainDbService extends BaseDbService {
  readonly dbName = DatabaseSchemaManager.dbName;
  readonly version = DatabaseSchemaManager.version;

  createTables(database: DatabaseExecutor): Promise<void> {
    return DatabaseSchemaManager.createAllTables(database);
  }

  upgradeTables(database: DatabaseExecutor, oldVersion: number, newVersion: number): Promise<void> {
    return DatabaseSchemaManager.upgradeSchema(database, oldVersion, newVersion);
  }

  protected override completeOpened(database: Database): Promise<void> {
    return DatabaseSchemaManager.completeOpened(database);
  }
}
