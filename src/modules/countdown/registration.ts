/*
 * Makes the two countdown routes known to the application and starts the reminder service
 * afterwards. Pages and service are imported when first needed.
 */
import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { authMiddleware } from '@/core/route_guards';
import type { CountdownModel } from '@/models/countdown_model';

/**
 * Merges the paths into the shared route table, which gives their arguments a type wherever they
 * are opened.
 */
declare module '@/core/routes' {
  interface AppRoutes {
    '/time-wall': Route;
    /** The countdown, or just its id. */
    '/countdown/detail': Route<CountdownModel | string>;
  }
}

export const registration: FeatureRegistration = {
  routes: [
    {
      name: '/time-wall',
      load: async () => (await import('./wall/time_wall_view')).page,
      transition: 'slide-left',
      guards: [authMiddleware],
      purpose: '登录后即可查看时间墙',
    },
    { name: '/countdown/detail', load: async () => (await import('./detail/countdown_detail_page')).page },
  ],
  // Yearly days move on, and the phone learns of what has changed since.
  afterStart: async () => {
    const { AwesomeNotificationService } = await import('./reminders/awesome_notification_service');
    // Looking the service up is enough to set it going, so the result isn't kept.
    registry.find(AwesomeNotificationService);
  },
};
