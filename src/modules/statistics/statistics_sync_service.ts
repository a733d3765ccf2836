import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import { LocalEventStorage } from '@/data/statistics/local_event_storage';
import { UserProvider } from '@/data/user_provider';
import { optional, readInteger } from '@/models/map_values';
import { isFocusEvent, type StatisticsEventModel } from '@/models/statistics_event_model';
import { Preferences } from '@/platform/preferences';
import { StatisticsStreamCollector } from './statistics_stream_collector';

const lastSyncKey = 'statistics_last_sync_time';
const second = 1000;
const minute = 60 * second;
const checkInterval = 3 * minute;

/**
 * Sends the recorded events to the backend: a focus session at once, all others when enough of them or enough time have
 * come together. The student never notices; whatever fails only stands in the log and is sent again later.
 */
export class StatisticsSyncService {
  static readonly lives = 'always';
  readonly #api = registry.find(ApiClient);
  readonly #storage = registry.find(LocalEventStorage);
  readonly #users = registry.find(UserProvider);
  readonly #preferences = registry.find(Preferences);
  readonly #cleanups = new Cleanups();
  #running: Promise<void> | null = null;
  #hasFailed = false;
  #retry: ReturnType<typeof setTimeout> | undefined;

  onInit(): void {
    const timer = setInterval(() => void this.trySync(), checkInterval);
    this.#cleanups.add(() => clearInterval(timer));
    this.#cleanups.add(() => clearTimeout(this.#retry));
    const { focusStored } = registry.find(StatisticsStreamCollector);
    this.#cleanups.add(focusStored.subscribe(() => void this.trySync()));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Uploads when it is time to. Never fails. Calls during a run join it. */
  trySync(): Promise<void> {
    return this.#run();
  }

  /** Uploads all that the student has done so far. Never fails. */
  async syncNow(): Promise<void> {
    await registry.find(StatisticsStreamCollector).stored();
    // It may have begun before the last event.
    await this.#running;
    await this.#run({ isWanted: true });
  }

  #run({ isWanted = false } = {}): Promise<void> {
    this.#running ??= this.#sync(isWanted).finally(() => {
      this.#running = null;
    });
    return this.#running;
  }

  async #sync(isWanted: boolean): Promise<void> {
    try {
      const userId = (await this.#users.getCurrentUser())?.id;
      if (!userId || !(isWanted || (await this.#isDue(userId)))) return;
      await this.#upload(userId);
      this.#preferences.setNumber(lastSyncKey, clock.now().getTime());
      this.#hasFailed = false;
    } catch (error) {
      log('⚠️ 统计事件同步失败: ', error);
      this.#retryLater();
    }
  }

  async #isDue(userId: string): Promise<boolean> {
    if ((await this.#storage.getUnsyncedEvents(userId)).some(isFocusEvent)) return true;
    const count = await this.#storage.getUnsyncedEventCount();
    if (count === 0 || count >= 5) return count > 0;
    // One that a clock ahead of its time has noted in the future was long ago.
    const sinceLast = Math.abs(clock.now().getTime() - (this.#preferences.getNumber(lastSyncKey) ?? 0));
    return sinceLast >= (count >= 3 ? 3 : 10) * minute;
  }

  /** In batches, the oldest events first. */
  async #upload(userId: string): Promise<void> {
    for (;;) {
      const count = await this.#storage.getUnsyncedEventCount();
      const limit = batchSize(count);
      const events = await this.#storage.getUnsyncedEvents(userId, { limit });
      if (events.length === 0 || !(await this.#send(userId, events))) return;
      if (events.length < limit || limit >= count) return;
      await new Promise((resolve) => setTimeout(resolve, limit > 30 ? second : second / 2));
    }
  }

  /**
   * Marks as many events as the backend has, from the first on. It doesn't say which it refused; one that it has without
   * a mark comes again and is recognised. Answers whether there are fewer left now.
   */
  async #send(userId: string, events: readonly StatisticsEventModel[]): Promise<boolean> {
    const now = clock.now().getTime();
    const { success, data, error } = await this.#api.batchUploadStatisticsEvents({
      userId,
      events,
      batchId: `batch_${now}_${Math.floor(Math.random() * 9999)}`,
      clientInfo: { app_version: '1.2.3', platform: 'android', device_id: `device_${now}` },
    });
    if (!success || !data) throw new Error(`批量上传失败: ${error}`);
    const [added, known] = ['processed_count', 'duplicated_count'].map((key) => optional(data, key, readInteger) ?? 0);
    const accepted = added! + known!;
    log(`✅ 统计事件已上传: 新增 ${added}，重复 ${known}，失败 ${data.failed_count ?? 0}`);
    if (accepted <= 0 || accepted > events.length) return false;
    return this.#storage.markEventsSyncedByClientIds(events.slice(0, accepted).map((event) => event.clientEventId));
  }

  /** Besides the regular checks, which go on. */
  #retryLater(): void {
    const isFirst = !this.#hasFailed;
    this.#hasFailed = true;
    clearTimeout(this.#retry);
    const again = () => {
      this.#hasFailed = isFirst;
      void this.trySync();
    };
    this.#retry = setTimeout(again, (isFirst ? 2 : 15) * minute);
  }
}

function batchSize(count: number): number {
  if (count <= 10) return count;
  if (count <= 30) return 15;
  return count <= 100 ? 25 : 50;
}
