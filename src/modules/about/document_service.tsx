/*
 * Looks up the address of a legal document in the configuration and opens it in a page that slides
 * in. Without an address it logs the problem, shows a short error message and stays where it is.
 */
import { log } from '@/base/log';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';

/**
 * The keys double as the type of document that #showDocument accepts, so a new document starts
 * with its title here.
 */
const titles = { terms: '用户服务协议', privacy: '隐私政策', about: '关于我们', help: '帮助中心' };

/** Opens the user agreement and its companions, which are web pages, inside the application. */
export class DocumentService {
  static readonly lives = 'always';
  constructor(private readonly _config = registry.find(AppConfig)) {}

  showTermsOfService(): void {
    this.#showDocument('terms');
  }

  showPrivacyPolicy(): void {
    this.#showDocument('privacy');
  }

  #showDocument(document: keyof typeof titles): void {
    const url = this._config.getDocumentUrl(document);
    if (!url) {
      log(`❌ 文档配置错误 - docType: ${document}`);
      navigator.snackbar('错误', '文档链接配置错误', { duration: 2000, tone: 'error' });
      return;
    }
    // The view is imported when the navigator calls this, not together with the service.
    const load = async () => {
      const { DocumentView } = await import('./document_view');
      return { view: () => <DocumentView title={titles[document]} url={url} /> };
    };
    navigator.to(load, { name: 'DocumentView', transition: 'slide-left', duration: 300 });
  }
}
