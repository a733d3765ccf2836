import { log, reasonOf } from '@/base/log';
import { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import { DashScopeService } from './dash_scope_service';
import { QwenProvider } from './qwen_provider';
import { textStream } from './text_stream';

export enum LlmType {
  qwen = 'qwen',
}

/** Sets up the model access once and hands out the one provider. Whatever asks first starts it. */
export class LlmService {
  readonly currentType = LlmType.qwen;
  private _provider: QwenProvider | null = null;

  async init(): Promise<this> {
    this._provider ??= setUp();
    return this;
  }

  /** Throws when the backend client is missing. */
  get currentProvider(): QwenProvider {
    this._provider ??= setUp();
    return this._provider;
  }

  /** Answers one question, apart from the conversation. */
  generateStream(prompt: string, signal?: AbortSignal): AsyncIterable<string> {
    try {
      return this.currentProvider.generateStream(prompt, { signal });
    } catch {
      return textStream('抱歉，AI服务尚未准备好，请检查网络连接');
    }
  }

  clearCurrentChat(): void {
    this._provider?.clearCurrentChat();
  }

  /** The follow-up questions of the conversation. Observable once the service is set up. */
  get nextQuestionSuggestions(): readonly string[] {
    return this._provider?.nextQuestionSuggestions ?? [];
  }
}

function setUp(): QwenProvider {
  try {
    if (!registry.isRegistered(ApiClient)) throw new Error('ApiClient未注册，无法初始化LLM服务');
    const permanent = { permanent: true };
    const gateway = registry.ensure(DashScopeService, () => new DashScopeService(registry.find(ApiClient)), permanent);
    const provider = registry.ensure(QwenProvider, () => new QwenProvider(gateway), permanent);
    log('✅ 成功初始化通义千问Provider（后端代理模式）');
    return provider;
  } catch (error) {
    log('❌ 初始化默认Provider失败: ', error);
    throw new Error(`无法初始化LLM Provider: ${reasonOf(error)}`, { cause: error });
  }
}
