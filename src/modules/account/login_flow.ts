import { makeAutoObservable } from 'mobx';
import type { PageHandle } from '@/core/navigator';
import type { AuthController } from './auth_controller';
import { askForLoginConsent, solvePuzzle } from './login_dialogs';

export const phoneLength = 11;
export const codeLength = 6;

/** The way from a phone number to a signed-in student. */
export class LoginFlow {
  /** 0 for the phone number, 1 for the code. */
  currentPage = 0;
  /** Only digits, as the code. */
  phone = '';
  code = '';
  errorText = '';
  hasConsent = false;
  /** Counts the codes that are, or may be, on their way; each begins the page of the code anew. */
  codesSent = 0;
  /** The last code was perhaps never sent. */
  isCodeUnclear = false;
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
    return this.code.length === codeLength && !this.#auth.isLoading;
  }

  setPage(index: number): void {
    if (index === this.currentPage) return;
    this.currentPage = index;
    this.errorText = '';
  }

  setPhone(phone: string): void {
    this.phone = phone;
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
    if (this.phone.length !== phoneLength) {
      this._fail('请输入正确的手机号码');
      return;
    }
    if (!this.hasConsent) {
      if (!(await askForLoginConsent())) return;
      this.setConsent(true);
    }
    if (!(await solvePuzzle())) return;
    if (await this.#auth.sendVerificationCode(this.phone)) this._awaitCode(this.#auth.error);
    else this._fail(this.#auth.error ?? '发送验证码失败');
  }

  async logIn(): Promise<void> {
    if (this.code.length !== codeLength) {
      this._fail('请输入6位验证码');
      return;
    }
    // The last digit starts the login by itself; a tap on the button must not start another.
    if (this.#auth.isLoading) return;
    if (await this.#auth.loginWithVerificationCode(this.phone, this.code)) this._leave();
    else this._fail(this.#auth.error ?? '登录失败，请检查验证码');
  }

  private _awaitCode(doubt: string | null): void {
    this.code = '';
    this.codesSent += 1;
    this.isCodeUnclear = doubt !== null;
    this.setPage(1);
    this.errorText = doubt ?? '';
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
