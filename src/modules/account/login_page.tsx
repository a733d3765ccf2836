/*
 * Draws a login in two steps, the phone number and then the code, side by side in a pager. One
 * LoginFlow holds the input, the consent, the error text and the current step; the components
 * below read it and hand its methods back as callbacks, which works because the flow binds them to
 * itself. A code that was asked for moves the flow to step 1 and the pager follows; a complete
 * code starts logIn, which closes the page or goes on from there. Whether a request is running
 * comes from the AuthController.
 */
import ArrowBack from '@mui/icons-material/ArrowBack';
import ErrorOutlined from '@mui/icons-material/ErrorOutlined';
import Checkbox from '@mui/material/Checkbox';
import CircularProgress from '@mui/material/CircularProgress';
import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import type { PageDefinition } from '@/core/navigator';
import { DocumentService } from '@/modules/about/document_service';
import { Haptics } from '@/platform/haptics';
import { KeyboardInsets } from '@/platform/keyboard_insets';
import { EndedByBack } from '@/widgets/navigation/ended_by_back';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { SwipePager } from '@/widgets/swipe_pager';
import { AuthController } from './auth_controller';
import { LoginFlow } from './login_flow';
import styles from './login_page.module.css';
import { formatPhoneNumber, PhoneInputWidget } from './phone_input_widget';
import { VerificationCodeInputWidget } from './verification_code_input_widget';

/** Signs a student in by phone number and SMS code. A number without an account gets one. */
const LoginPage = observer(() => {
  const page = usePage();
  const auth = useService(AuthController);
  const haptics = useService(Haptics);
  // The initializer runs on the first render only, so number, code and consent outlive later
  // renders. Built directly in the body, the flow would start empty each time.
  const [flow] = useState(() => new LoginFlow(auth, page));
  // Set by the pager's onMoving and never taken back: the code step is not mounted before the
  // first movement and stays mounted after it.
  const [showsCode, setShowsCode] = useState(false);
  // A reaction skips the value it starts with, so opening the page gives no tap and only a change
  // of step does. The returned disposer ends it when the page is unmounted.
  useEffect(
    () =>
      reaction(
        () => flow.currentPage,
        () => haptics.tap(),
      ),
    [flow, haptics],
  );

  // CodePage has codesSent as its key, so a second code changes the key from 1 to 2 and mounts new
  // fields, with nothing left of the state they kept for the first.
  return (
    <div className={styles.page}>
      {flow.currentPage === 1 && <EndedByBack end={() => flow.setPage(0)} />}
      <header className={styles.bar}>
        <button
          type="button"
          className={styles.back}
          aria-label="返回"
          onClick={() => {
            // From the code this goes back one step only, and the number stays filled in. There is
            // no tap here because the reaction above gives one for the change of step.
            if (flow.currentPage === 1) {
              flow.setPage(0);
              return;
            }
            haptics.tap();
            page.close();
          }}
        >
          <ArrowBack />
        </button>
        <span className={styles.dots} data-page={flow.currentPage}>
          <i />
          <i />
        </span>
      </header>
      <SwipePager index={flow.currentPage} onChanged={flow.setPage} onMoving={() => setShowsCode(true)}>
        <div className={styles.content}>
          <PhonePage flow={flow} reason={page.options.detour?.reason} />
        </div>
        <div className={styles.content}>{showsCode && <CodePage key={flow.codesSent} flow={flow} />}</div>
      </SwipePager>
    </div>
  );
});

/**
 * The button and the phone field share flow.sendCode. An unticked consent box does not disable the
 * button, since sendCode asks for the consent itself and then ticks the box. The buttons for the
 * documents stand outside the label, so that opening one does not tick the box as well.
 */
const PhonePage = observer(({ flow, reason }: { flow: LoginFlow; reason: string | undefined }) => {
  const documents = useService(DocumentService);
  const haptics = useService(Haptics);
  const keyboard = useService(KeyboardInsets);
  return (
    <>
      <h1 className={styles.title}>手机号登录</h1>
      {reason && <p className={styles.reason}>{reason}</p>}
      <p className={styles.text}>未注册手机号将自动创建账号</p>
      <PhoneInputWidget phone={flow.phone} onChanged={flow.setPhone} onSubmitted={flow.sendCode} />
      <ErrorBox text={flow.errorText} />
      <div className={styles.space} style={{ minHeight: keyboard.isVisible ? 16 : '15vh' }} />
      <PrimaryButton isActive={flow.canSendCode} onTap={flow.sendCode}>
        获取验证码
      </PrimaryButton>
      <div className={styles.consent}>
        <Checkbox
          id="consent"
          size="small"
          className={styles.box}
          checked={flow.hasConsent}
          onChange={(_event, isChecked) => {
            haptics.tap();
            flow.setConsent(isChecked);
          }}
          slotProps={{ input: { 'aria-label': '我已阅读并同意用户服务协议和隐私政策' } }}
        />
        <span>
          <label htmlFor="consent">我已阅读并同意</label>
          <button type="button" onClick={() => documents.showTermsOfService()}>
            《用户服务协议》
          </button>
          和
          <button type="button" onClick={() => documents.showPrivacyPolicy()}>
            《隐私政策》
          </button>
        </span>
      </div>
    </>
  );
});

/**
 * The student can swipe here without a code, or change the number after one was sent; codeState is
 * then null, the text points back to the first step and resending is not offered. A resend is the
 * same sendCode as before, so the puzzle has to be solved again.
 */
const CodePage = observer(({ flow }: { flow: LoginFlow }) => (
  <>
    <h1 className={styles.title}>输入验证码</h1>
    <p className={styles.text}>
      {flow.codeState === null ? (
        '请先返回上一页获取验证码'
      ) : (
        <>
          {flow.codeState === 'sent' ? '已发送至' : '验证码可能未发送至'} <b>{formatPhoneNumber(flow.phone)}</b>
        </>
      )}
    </p>
    <VerificationCodeInputWidget
      code={flow.code}
      onChanged={flow.setCode}
      onCompleted={flow.logIn}
      pause={flow.pause}
      onResend={flow.codeState === null ? undefined : flow.sendCode}
    />
    <ErrorBox text={flow.errorText} />
    <div style={{ minHeight: '20vh' }} />
    <PrimaryButton isActive={flow.canLogIn} onTap={flow.logIn}>
      登录
    </PrimaryButton>
  </>
));

/**
 * The element with the alert role stays in place while the text is empty, because screen readers
 * announce a change inside such an element more reliably than one inserted together with its text.
 */
function ErrorBox({ text }: { text: string }) {
  return (
    <div role="alert">
      {text && (
        <p className={styles.error}>
          <ErrorOutlined fontSize="small" />
          {text}
        </p>
      )}
    </div>
  );
}

/**
 * Both conditions passed as isActive include isLoading, so the button is disabled whenever it
 * shows the spinner, and a second tap cannot start another request.
 */
const PrimaryButton = observer((props: { isActive: boolean; onTap: () => void; children: ReactNode }) => {
  const { isLoading } = useService(AuthController);
  const haptics = useService(Haptics);
  return (
    <button
      type="button"
      className={styles.button}
      disabled={!props.isActive}
      aria-busy={isLoading}
      onClick={() => {
        haptics.tap();
        props.onTap();
      }}
    >
      {isLoading ? <CircularProgress size={20} color="inherit" aria-label="请稍候" /> : props.children}
    </button>
  );
});

export const page: PageDefinition = {
  view: LoginPage,
};
