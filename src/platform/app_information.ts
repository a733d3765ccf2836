import { version } from '../../package.json';

export abstract class AppInformation {
  /** The version's name, for example "1.2.0". */
  abstract readonly version: string;
  /** Counts up with every build that is given out. */
  abstract readonly buildNumber: string;
}

export class BuildInformation extends AppInformation {
  override readonly version = version;
  override readonly buildNumber: string = import.meta.env.VITE_BUILD_NUMBER ?? '1';
}
