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
  /** How long a code is good. In a class, forty of them are read aloud. */
  smsCodeSeconds: number;
  /** How long a phone number waits for its next code. */
  smsPauseSeconds: number;
  /** How many codes one network address gets in a minute. */
  smsPerMinute: number;
  /** How many wrong codes one network address may try in an hour. A whole class may share one. */
  wrongCodesPerHour: number;
  accessTokenSeconds: number;
  refreshTokenSeconds: number;
  /** Whether a refresh token ends with its first use or works until it expires. */
  refreshTokenUse: 'once' | 'repeatedly';
  /** The model that answers. Without one the built-in tutor does. */
  model?: ModelEndpoint;
  /** How many questions it is asked at the same time; the others wait. */
  modelQuestionsAtOnce: number;
  /** How many questions one student may ask in a minute, about texts and about photos each. */
  questionsPerMinute: number;
  /** How many questions of one student may wait for their answers. */
  questionsAtOnce: number;
  /** How many characters one student may send to the model and get from it in a day. Photos count, too. */
  signsPerDay: number;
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
  smsCodeSeconds: 600,
  smsPauseSeconds: 60,
  smsPerMinute: 60,
  wrongCodesPerHour: 100,
  accessTokenSeconds: 900,
  refreshTokenSeconds: 30 * 86_400,
  refreshTokenUse: 'repeatedly',
  modelQuestionsAtOnce: 20,
  questionsPerMinute: 60,
  questionsAtOnce: 12,
  // Ten hours with 700 questions, 100 of them with photos, don't come near.
  signsPerDay: 30_000_000,
  tutorPause: 20,
  studyMinuteSeconds: 60,
  studyAbsenceSeconds: 30,
  notesPerCycle: 5,
  voiceTokenSeconds: 3600,
  testControls: false,
};
