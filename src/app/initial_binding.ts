import { describeError, log } from '@/base/log';
import { AppConfig } from '@/core/app_config';
import { ErrorPages } from '@/core/errors/error_pages';
import { EventService } from '@/core/event_service';
import { NavigationController } from '@/core/navigation_controller';
import { ApiClient } from '@/core/network/api_client';
import { TokenManager } from '@/core/network/token_manager';
import { PermissionDialogs } from '@/core/permission_service';
import { PreferencesController } from '@/core/preferences_controller';
import { registry } from '@/core/registry';
import { UiPositionService } from '@/core/ui_position_service';
import type { BaseDbService } from '@/data/base_db_service';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { MainDbService } from '@/data/main_db_service';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { TagController } from '@/data/tag_controller';
import { UserProvider } from '@/data/user_provider';
import { DatabaseFactory } from '@/platform/database/database';
import { CoveringErrorPages } from '@/widgets/errors/error_page_view';
import { AppPermissionDialogs } from '@/widgets/permission_dialogs';
import { destinations } from './destinations';
import { features } from './features';

const permanent = { permanent: true };

/** Their files open while the first page is loading; those of all others at their first use. */
const firstStores = [
  UserProvider,
  TagProvider,
  NoteProvider,
  NoteGroupProvider,
  FlashcardProvider,
  MistakeBookProvider,
  NoteSupplementProvider,
  MemoryHealthProvider,
];

/**
 * Puts every long-lived object into the registry before the first page exists: what all features share, and then what
 * each brings along. Later phases look up what earlier ones registered, so the order within and between them counts.
 */
export class InitialBinding {
  readonly #opening: Promise<unknown>[] = [];

  constructor(private readonly _factory: DatabaseFactory) {}

  /** Done when the database of the notes is open and current. Fails when it can't be opened. */
  async databasesOpened(): Promise<void> {
    await Promise.all(this.#opening);
    log('✅ 主数据库已打开');
  }

  async dependencies(): Promise<void> {
    log('🚀 开始应用服务初始化...');
    try {
      await this.#initializeInfrastructureServices();
      this.#initializeDataProviders();
      this.#initializeAuthenticationServices();
      this.#initializeBusinessControllers();
      this.#initializeFeatureServices();
      log('🎉 所有服务初始化完成');
    } catch (error) {
      log(`❌ 服务初始化失败: ${describeError(error)}\n错误堆栈: ${error instanceof Error ? error.stack : ''}`);
      throw error;
    }
  }

  async #initializeInfrastructureServices(): Promise<void> {
    log('📦 第1阶段：初始化基础设施服务...');
    registry.put(DatabaseFactory, this._factory, permanent);
    registry.put(NavigationController, new NavigationController(destinations), permanent);
    registry.find(UiPositionService);
    registry.find(EventService);
    registry.find(PreferencesController);
    registry.put(ErrorPages, new CoveringErrorPages(), permanent);
    registry.put(PermissionDialogs, new AppPermissionDialogs(), permanent);
    await registry.putAsync(AppConfig, async () => {
      await AppConfig.instance.loadConfig();
      return AppConfig.instance;
    });
    await registry.putAsync(TokenManager, async () => {
      const tokens = new TokenManager();
      await tokens.onInit();
      return tokens;
    });
    registry.find(ApiClient);
    log('✅ 基础设施服务初始化完成');
  }

  /**
   * Registers the stores. Each of them waits for its database at every use, so the first page need not wait until all
   * files are open.
   */
  #initializeDataProviders(): void {
    log('🗄️ 第2阶段：初始化所有数据提供者...');
    for (const store of firstStores.map((key) => registry.find<BaseDbService>(key))) {
      if (store instanceof MainDbService) this.#opening.push(store.ready);
      // Without one of the other databases a student can still read and write notes. Its store tells of it when used.
      else store.ready.catch((error) => log(`❌ 打开数据库 ${store.dbName} 失败: `, error));
    }
  }

  /** Never fails: without an account everything that lies on the phone still works. */
  #initializeAuthenticationServices(): void {
    log('🔐 第3阶段：初始化认证服务...');
    try {
      for (const feature of features) feature.account?.();
      log('✅ 认证服务初始化完成');
    } catch (error) {
      log('❌ 认证服务初始化失败: ', error);
    }
  }

  #initializeBusinessControllers(): void {
    log('🎮 第4阶段：初始化业务控制器...');
    registry.find(TagController);
    for (const feature of features) feature.controllers?.();
    log('✅ 业务控制器初始化完成');
  }

  #initializeFeatureServices(): void {
    log('✨ 第5阶段：初始化特色功能服务...');
    for (const feature of features) {
      // One that fails takes no other with it; what it would have brought says so where it is used.
      try {
        feature.services?.();
      } catch (error) {
        log('❌ 特色功能服务初始化失败: ', error);
      }
    }
    log('✅ 特色功能服务初始化完成');
  }
}
