import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { authMiddleware } from '@/core/route_guards';
import { StatisticsStreamCollector } from './statistics_stream_collector';

declare module '@/core/routes' {
  interface AppRoutes {
    '/statistics': Route;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    {
      name: '/statistics',
      load: async () => (await import('./screen/statistics_view')).page,
      guards: [authMiddleware],
    },
  ],
  destinations: { Statistcs: { load: async () => (await import('./screen/statistics_view')).tab } },
  // Nothing that the student does from the first moment on is missing.
  services: () => registry.find(StatisticsStreamCollector),
  afterStart: async () => {
    const { StatisticsSyncService } = await import('./statistics_sync_service');
    registry.find(StatisticsSyncService);
  },
};
