import { makeAutoObservable } from 'mobx';
import { navigator, type PageHandle } from '@/core/navigator';
import type { AuthController } from './auth_controller';
import { askForConsent, solvePuzzle } from './login_dialogs';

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
  /** Counts the codes asked for with success; each begins the page of the code anew. */
  codesSent = 0;

  constructor(
    private readonly _auth: AuthController,
    private readonly _page: PageHandle,
  ) {
    makeAutoObservable<this, '_auth' | '_page'>(this, { _auth: false, _page: false }, { autoBind: true });
  }

  get canSendCode(): boolean {
    return this.phone.length === phoneLength && !this._auth.isLoading;
  }

  get canLogIn(): boolean {
    return this.code.length === codeLength && !this._auth.isLoading;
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
      if (!(await askForConsent())) return;
      this.setConsent(true);
    }
    if (!(await solvePuzzle())) return;
    if (await this._auth.sendVerificationCode(this.phone)) this._awaitCode();
    else this._fail(this._auth.error ?? '发送验证码失败');
  }

  async logIn(): Promise<void> {
    if (this.code.length !== codeLength) {
      this._fail('请输入6位验证码');
      return;
    }
    // The last digit starts the login by itself; a tap on the button must not start another.
    if (this._auth.isLoading) return;
    if (await this._auth.loginWithVerificationCode(this.phone, this.code)) this.leave();
    else this._fail(this._auth.error ?? '登录失败，请检查验证码');
  }

  /** Returns to the page below, or to the main page where this one took the place of all others. */
  leave(): void {
    if (!this._page.isOpen) return;
    const isAlone = !navigator.entries.some(
      (entry) => entry.kind === 'page' && entry.isOpen && entry.id !== this._page.id,
    );
    if (isAlone) navigator.toNamed('/', { replace: this._page });
    else this._page.close();
  }

  private _awaitCode(): void {
    this.code = '';
    this.codesSent += 1;
    this.setPage(1);
  }

  private _fail(reason: string): void {
    this.errorText = reason;
  }
}
