import { log } from '@/base/log';
import type { RouteGuard } from '@/core/navigator';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import { AuthController } from '@/modules/account/auth_controller';

/** Sends a student who is not signed in to the login page. */
export const authMiddleware: RouteGuard = (route) => {
  log(`🔐 检查路由权限: ${route}`);
  const tokens = registry.findOrNull(TokenManager);
  if (tokens?.isLoggedIn) return null;
  log(tokens ? '🚫 用户未登录，重定向到登录页' : '🚫 TokenManager未注册，重定向到登录页');
  return '/auth/login';
};

/**
 * Spares a signed-in student the login page. Tokens without a student do not count: the features would go on asking for
 * a sign-in that could never happen.
 */
export const loginCheckMiddleware: RouteGuard = (route) => {
  log(`🔄 检查登录状态: ${route}`);
  if (!registry.findOrNull(AuthController)?.isLoggedIn) return null;
  log('✅ 用户已登录，重定向到主页');
  return '/';
};
