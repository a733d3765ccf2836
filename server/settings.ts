import type { ModelEndpoint } from './model_endpoint';

export interface BackendSettings {
  /** Address to listen on; the loopback address unless told otherwise. */
  host: string;
  /** SQLite file of accounts and uploads. Without one everything ends with the process. */
  dataFile?: string;
  /** Folder of the built application, served beside the interface. */
  staticFolder?: string;
  /** One code for every sign-in. Without it each request gets a random code. */
  smsCode?: string;
  /** Takes the place of the short message. */
  deliverCode: (phone: string, code: string) => void;
  smsCodeSeconds: number;
  /** How long a phone number waits for its next code. */
  smsPauseSeconds: number;
  /** How many codes one network address gets in a minute. */
  smsPerMinute: number;
  accessTokenSeconds: number;
  refreshTokenSeconds: number;
  /** Whether a refresh token ends with its first use or works until it expires. */
  refreshTokenUse: 'once' | 'repeatedly';
  /** The model that answers. Without one the built-in tutor does. */
  model?: ModelEndpoint;
  /** Milliseconds between two pieces of the built-in tutor's answer. */
  tutorPause: number;
  /** How long a minute of the study rooms' schedules lasts. */
  studyMinuteSeconds: number;
  /** How long a member may be without a connection before the others hear of it. */
  studyAbsenceSeconds: number;
  notesPerCycle: number;
  voiceTokenSeconds: number;
  /** Keeps every request for tests to read, and gives the answers that they prescribe. */
  testControls: boolean;
}

export const defaultSettings: BackendSettings = {
  host: '127.0.0.1',
  deliverCode: () => {},
  smsCodeSeconds: 300,
  smsPauseSeconds: 60,
  smsPerMinute: 60,
  accessTokenSeconds: 900,
  refreshTokenSeconds: 30 * 86_400,
  refreshTokenUse: 'repeatedly',
  tutorPause: 20,
  studyMinuteSeconds: 60,
  studyAbsenceSeconds: 30,
  notesPerCycle: 5,
  voiceTokenSeconds: 3600,
  testControls: true,
};
