/*
 * Makes the statistics screen reachable by route and by drawer; one lazy loader serves both, and
 * the sync service is imported and looked up in `afterStart`, apart from the collector that
 * `services` returns.
 */
import DeviceHub from '@mui/icons-material/DeviceHub';
import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { authMiddleware } from '@/core/route_guards';
import { StatisticsStreamCollector } from './statistics_stream_collector';

declare module '@/core/routes' {
  interface AppRoutes {
    '/statistics': Route;
  }
  interface AppDestinations {
    /** So spelled. */
    Statistcs: true;
  }
}

/**
 * The screen's module is imported on the first call; later calls get the same module, since
 * dynamic imports are cached.
 */
const statistics = async () => (await import('./screen/statistics_view')).page;

export const registration: FeatureRegistration = {
  routes: [{ name: '/statistics', load: statistics, guards: [authMiddleware], purpose: '登录后即可查看学习数据' }],
  destinations: { Statistcs: { load: statistics, drawer: { label: '数据', Icon: DeviceHub, place: 30 } } },
  // Nothing that the student does from the first moment on is missing.
  services: () => registry.find(StatisticsStreamCollector),
  afterStart: async () => {
    const { StatisticsSyncService } = await import('./statistics_sync_service');
    registry.find(StatisticsSyncService);
  },
};
