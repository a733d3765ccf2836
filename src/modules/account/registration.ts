/*
 * Describes the account routes, their drawer destination and the shared account services in one
 * registration object. Pages are imported when their loader runs, so this module pulls none of
 * them in by itself. The login route also passes a guard, whose null lets the navigation go on and
 * whose path replaces it.
 */
import Layers from '@mui/icons-material/Layers';
import { StudentLogin } from '@/ai/student_login';
import { log } from '@/base/log';
import { AccountSession } from '@/core/account_session';
import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import type { RouteGuard } from '@/core/route_table';
import { AuthController } from './auth_controller';

declare module '@/core/routes' {
  interface AppRoutes {
    '/auth/login': Route;
    '/user/profile': Route;
    '/settings': Route;
    '/subject-tag-management': Route;
  }
  interface AppDestinations {
    Me: true;
  }
}

const permanent = { permanent: true };

/** Spares a signed-in student the login page. Tokens without a student do not count: "我的" still offers the login. */
const loginCheckMiddleware: RouteGuard = (route) => {
  log(`🔄 检查登录状态: ${route}`);
  // With no AuthController registered yet, the optional chain gives undefined and the login page
  // opens normally.
  if (!registry.findOrNull(AuthController)?.isLoggedIn) return null;
  log('✅ 用户已登录，重定向到主页');
  return '/';
};

/**
 * The drawer entry and '/settings' use this one loader, so both show the same page.
 */
const profile = async () => (await import('./profile_view')).page;

export const registration: FeatureRegistration = {
  routes: [
    {
      name: '/auth/login',
      load: async () => (await import('./login_page')).page,
      duration: 300,
      guards: [loginCheckMiddleware],
    },
    {
      name: '/user/profile',
      load: async () => (await import('./user_profile_page')).page,
      transition: 'slide-left',
    },
    { name: '/settings', load: profile },
    { name: '/subject-tag-management', load: async () => (await import('./subject_tags_management_view')).page },
  ],
  destinations: { Me: { load: profile, drawer: { label: '我的', Icon: Layers, place: 50 } } },
  // One controller instance goes under both keys, so the session and the login seen by AI code
  // can't drift apart.
  account: () => {
    const auth = registry.find(AuthController);
    registry.put(AccountSession, auth, permanent);
    registry.put(StudentLogin, auth, permanent);
  },
};
