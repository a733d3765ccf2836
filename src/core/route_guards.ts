import { log } from '@/base/log';
import { TokenManager } from './network/token_manager';
import { registry } from './registry';
import type { RouteGuard } from './route_table';

/** Sends a student who is not signed in to the login page. */
export const authMiddleware: RouteGuard = (route) => {
  log(`🔐 检查路由权限: ${route}`);
  const tokens = registry.findOrNull(TokenManager);
  if (tokens?.isLoggedIn) return null;
  log(tokens ? '🚫 用户未登录，重定向到登录页' : '🚫 TokenManager未注册，重定向到登录页');
  return '/auth/login';
};
