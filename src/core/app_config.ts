import { log } from '@/base/log';
import { Preferences } from '@/platform/preferences';
import { registry } from './registry';

const environments = ['development', 'staging', 'production'] as const;
export type Environment = (typeof environments)[number];

const minute = 60_000;

const documentPaths: Readonly<Record<string, string>> = {
  terms: '/terms-of-service.html',
  privacy: '/privacy-policy.html',
  about: '/about.html',
  help: '/help.html',
};

/** Which backend the application talks to, and all addresses that follow from it. Host names lie in "deployment.env". */
export class AppConfig {
  static readonly instance = new AppConfig();

  readonly accessTokenExpiryMargin = 10 * minute;
  readonly tokenMaintenancePeriod = 15 * minute;
  #environment: Environment = 'development';

  get environment(): Environment {
    return this.#environment;
  }

  /** An installation without the preference "environment" runs against production. Never throws. */
  async loadConfig(): Promise<void> {
    try {
      const stored = registry.find(Preferences).getString('environment');
      if (stored === null) this.setEnvironment('production');
      else this.#environment = environments.find((name) => name === stored) ?? 'development';
      log('✅ Config loaded successfully');
    } catch (error) {
      log('❌ 加载配置失败: ', error);
      this.setEnvironment('production');
    }
  }

  setEnvironment(environment: Environment): void {
    this.#environment = environment;
    log(`🔧 Environment set to: ${environment}`);
    log(`🌐 Main API: ${this.apiBaseUrl}`);
    log(`🔄 Update API: ${this.updateBaseUrl}`);
    log(`📥 Download URL: ${this.filesBaseUrl}`);
    log(`🔒 HTTPS Enabled: ${this.isHttpsEnforced}`);
  }

  get apiBaseUrl(): string {
    return this.#choose({
      development: import.meta.env.VITE_API_DEVELOPMENT || servedFrom(),
      staging: import.meta.env.VITE_API_STAGING,
      production: import.meta.env.VITE_API_PRODUCTION,
    });
  }

  get updateBaseUrl(): string {
    return this.#choose({
      development: import.meta.env.VITE_UPDATE_DEVELOPMENT || `${servedFrom()}/api/v1`,
      staging: import.meta.env.VITE_UPDATE_STAGING,
      production: import.meta.env.VITE_UPDATE_PRODUCTION,
    });
  }

  get filesBaseUrl(): string {
    return this.#environment === 'staging' ? import.meta.env.VITE_FILES_STAGING : import.meta.env.VITE_FILES_PRODUCTION;
  }

  /** Where the study rooms' live connection goes. */
  get studyBaseUrl(): string {
    return this.#choose({
      development: import.meta.env.VITE_STUDY_DEVELOPMENT || servedFrom(),
      staging: import.meta.env.VITE_STUDY_STAGING,
      production: import.meta.env.VITE_STUDY_PRODUCTION,
    });
  }

  /** There the application is a web page, which others open at the same address. */
  get isLocalSetup(): boolean {
    return this.#environment === 'development';
  }

  /** Where others get the application. */
  get appDownloadUrl(): string {
    return this.isLocalSetup ? servedFrom() : import.meta.env.VITE_DOWNLOAD_PAGE;
  }

  get isHttpsEnforced(): boolean {
    return this.#environment !== 'development';
  }

  /** The address of "terms", "privacy", "about" or "help"; null for any other document. */
  getDocumentUrl(document: string): string | null {
    const path = documentPaths[document];
    if (!path) return null;
    const site = this.#environment === 'development' ? `${servedFrom()}/documents` : import.meta.env.VITE_DOCUMENT_SITE;
    return site + path;
  }

  #choose(addresses: Record<Environment, string>): string {
    return addresses[this.#environment];
  }
}

/** Browsers take the address of no device for their own. */
const ownHost = /^((.+\.)?localhost|127(\.\d+){3}|0\.0\.0\.0|\[::1?\])$/;

/** What the student tells others beside an address that leads to this device alone; null for any other. */
export function ownAddressNotice(address: string): string | null {
  const isOwn = URL.canParse(address) && ownHost.test(new URL(address).hostname);
  return isOwn ? '现在只有我这台设备能打开，其他手机进不来' : null;
}

/** A local set-up serves the application, the backend and the documents from one address. */
const servedFrom = () => globalThis.location?.origin ?? '';
