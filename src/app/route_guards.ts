import { log } from '@/base/log';
import type { RouteGuard } from '@/core/navigator';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';

/** Sends a student who is not signed in to the login page. */
export const authMiddleware: RouteGuard = (route) => {
  log(`🔐 检查路由权限: ${route}`);
  const tokens = registry.findOrNull(TokenManager);
  if (tokens?.isLoggedIn) return null;
  log(tokens ? '🚫 用户未登录，重定向到登录页' : '🚫 TokenManager未注册，重定向到登录页');
  return '/auth/login';
};
