/*
 * Decides how the student learns of an `ApiError` and whether the failed request should be
 * repeated. `handleApiError` uses a snackbar when no page is open and otherwise hands the error to
 * `present`, which picks by category between a snackbar and a page built by `pageFor`. The error
 * page opened last is kept in `shown`, which all calls share.
 */
import { log } from '@/base/log';
import { AccountSession } from '../account_session';
import { navigator, type OverlayHandle } from '../navigator';
import { registry } from '../registry';
import type { ApiError } from './api_error';
import { type ErrorPageData, ErrorPages } from './error_pages';

const systemTexts: Readonly<Record<string, [title: string, message: string]>> = {
  AI_SERVICE_ERROR: ['AI服务异常', 'AI服务暂时不可用，请稍后重试'],
  GET_MODELS_ERROR: ['模型服务异常', '获取AI模型失败，请稍后重试'],
  SERVER_ERROR: ['服务暂时不可用', '系统正在维护中，请稍后重试'],
};
const otherSystemText = ['权限验证失败', '权限检查失败，请稍后重试'] as const;

/**
 * It is not reset when the page closes, so `isOpen` has to be asked as well. Snackbars leave it
 * untouched and block nothing.
 */
let shown: OverlayHandle | null = null;

/** Tells the student of a failure: briefly below, or on the error page. What arrives while that is open is dropped. */
export class GlobalErrorHandler {
  /** Answers whether the student wants the request sent again, once that is known. Never throws. */
  static async handleApiError(error: ApiError): Promise<boolean> {
    log('🚨 [GLOBAL] 处理错误: ', error);
    // Awaiting `present` within the `try` matters: a bare return would let its rejection, say from
    // opening the page, escape to the caller.
    try {
      if (!navigator.topPage) showSnackbar('错误', error.message);
      else if (shown?.isOpen) log('⚠️ [GLOBAL] 错误页面已在显示中，忽略新错误');
      else return await present(error);
    } catch (failure) {
      log('❌ [GLOBAL] 错误处理过程中发生异常: ', failure);
      showSnackbar('错误', error.message);
    }
    return false;
  }
}

async function present(error: ApiError): Promise<boolean> {
  let isRepeated = false;
  // Runs only on a tap on 重试. It must have run before the code after the `await` below goes on,
  // because the flag is read right there.
  const repeat = () => {
    isRepeated = true;
  };
  if (error.category === 'validation') showSnackbar('参数错误', error.message);
  else if (error.category === 'other') showSnackbar('请求失败', error.message || '服务暂不可用, 请稍后重试');
  else {
    shown = registry.find(ErrorPages).open(pageFor(error.category, error, repeat));
    await shown.result;
  }
  return isRepeated;
}

function pageFor(
  category: 'authentication' | 'permission' | 'network' | 'system',
  error: ApiError,
  repeat: () => void,
): ErrorPageData {
  switch (category) {
    // This button does not call `repeat`, so the answer stays false and the request is not sent
    // again after the sign-in.
    case 'authentication':
      return {
        title: '登录已过期',
        message: '您的登录状态已过期，请重新登录以继续使用',
        icon: 'login',
        color: 'orange',
        primary: { label: '重新登录', onTap: () => void registry.find(AccountSession).signInAgain() },
      };
    case 'permission':
      return { title: '权限不足', message: error.message, icon: 'lock', color: 'grey', primary: { label: '知道了' } };
    case 'network':
      // Where the server has answered, nothing is wrong with the network.
      if (error.statusCode !== null) {
        return {
          title: '服务异常',
          message: error.message,
          icon: 'error',
          color: 'grey',
          primary: { label: '重试', onTap: repeat },
          secondary: { label: '稍后重试' },
        };
      }
      return {
        title: '网络连接异常',
        message: error.message,
        icon: 'offline',
        color: 'red',
        primary: { label: '重试', onTap: repeat },
        secondary: {
          label: '检查网络',
          onTap: () => navigator.snackbar('提示', '请检查网络连接后重试', { position: 'bottom' }),
        },
      };
    case 'system': {
      // The error's own message is not used here. `PERMISSION_CHECK_ERROR` and its two variants
      // have no entry and get the common text.
      const [title, message] = systemTexts[error.code] ?? otherSystemText;
      return { title, message, icon: 'error', color: 'grey', primary: { label: '稍后重试' } };
    }
  }
}

function showSnackbar(title: string, message: string): void {
  navigator.snackbar(title, message, { position: 'bottom', duration: 4000, tone: 'error' });
}
