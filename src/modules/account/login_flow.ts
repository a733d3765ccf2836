import { makeAutoObservable } from 'mobx';
import type { PageHandle } from '@/core/navigator';
import { isMobileNumber } from '@/models/user_model';
import type { AuthController } from './auth_controller';
import { askForLoginConsent, solvePuzzle } from './login_dialogs';

export const phoneLength = 11;
export const codeLength = 6;
/** In seconds, after each code. */
export const resendPause = 60;
/** In the refusal of a code: "请36秒后再试". */
const refusedPause = /(\d+)秒后/;
const isWholeCode = (code: string): boolean => /^\d{6}$/.test(code);

/** The way from a phone number to a signed-in student. */
export class LoginFlow {
  /** 0 for the phone number, 1 for the code. */
  currentPage = 0;
  /** Only digits. */
  phone = '';
  code = '';
  errorText = '';
  hasConsent = false;
  /** Counts the codes that are, or may be, on their way; each begins the page of the code anew. */
  codesSent = 0;
  /** In seconds, until another one can be asked for. The backend may know of an earlier one. */
  pause = resendPause;
  private _lastCode: { phone: string; state: 'sent' | 'unclear' } | null = null;
  readonly #auth: AuthController;
  readonly #page: PageHandle;

  constructor(auth: AuthController, page: PageHandle) {
    this.#auth = auth;
    this.#page = page;
    makeAutoObservable(this, {}, { autoBind: true });
  }

  get canSendCode(): boolean {
    return this.phone.length === phoneLength && !this.#auth.isLoading;
  }

  get canLogIn(): boolean {
    return isWholeCode(this.code) && !this.#auth.isLoading;
  }

  /** Whether a code is on its way to this number; null when none was asked for. */
  get codeState(): 'sent' | 'unclear' | null {
    return this._lastCode?.phone === this.phone ? this._lastCode.state : null;
  }

  setPage(index: number): void {
    if (index === this.currentPage) return;
    this.currentPage = index;
    this.errorText = '';
  }

  setPhone(phone: string): void {
    this.phone = phone;
    this.code = '';
    this.errorText = '';
  }

  setCode(code: string): void {
    this.code = code;
    this.errorText = '';
  }

  setConsent(hasConsent: boolean): void {
    this.hasConsent = hasConsent;
  }

  /** Asks for a code once the student has agreed to the documents and solved the puzzle. */
  async sendCode(): Promise<void> {
    const { phone } = this;
    if (!isMobileNumber(phone)) {
      this._fail('请输入正确的手机号码');
      return;
    }
    if (!this.hasConsent) {
      if (!(await askForLoginConsent())) return;
      this.setConsent(true);
    }
    if (!(await solvePuzzle())) return;
    if (await this.#auth.sendVerificationCode(phone)) this._awaitCode(phone, this.#auth.error);
    else this._fail(this.#auth.error ?? '发送验证码失败');
  }

  async logIn(): Promise<void> {
    const { phone, code } = this;
    if (!isWholeCode(code)) {
      this._fail('请输入6位验证码');
      return;
    }
    // The last digit starts the login by itself; a tap on the button must not start another.
    if (this.#auth.isLoading) return;
    if (await this.#auth.loginWithVerificationCode(phone, code)) {
      this._leave();
      return;
    }
    // After any other failure it may still be the right one, and "登录" sends it again.
    if (this.#auth.isCodeRefused && code === this.code) this.setCode('');
    this._fail(this.#auth.error ?? '登录失败，请检查验证码');
  }

  private _awaitCode(phone: string, doubt: string | null): void {
    this.code = '';
    this.codesSent += 1;
    this._lastCode = { phone, state: doubt === null ? 'sent' : 'unclear' };
    this.setPage(1);
    this.errorText = doubt ?? '';
    this.pause = Number(refusedPause.exec(this.errorText)?.[1] ?? resendPause);
  }

  /** Back to where the login was asked for, or on to what had to wait for it. */
  private _leave(): void {
    const { isOpen, options } = this.#page;
    if (isOpen && options.detour?.goOn) options.detour.goOn(this.#page);
    else this.#page.close();
  }

  private _fail(reason: string): void {
    this.errorText = reason;
  }
}
