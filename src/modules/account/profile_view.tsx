/*
 * Builds the student's own page: the user card, two lists of actions and a footer with version and
 * filing. The parts that depend on the login are observers of their own, so a change in the
 * AuthController redraws them and not the whole page. While a login is still being restored they
 * show themselves as busy or disabled. The work behind the taps lies mostly in profile_actions,
 * and the items here add the busy state around it.
 */
import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import BadgeOutlined from '@mui/icons-material/BadgeOutlined';
import ChevronRight from '@mui/icons-material/ChevronRight';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import Login from '@mui/icons-material/Login';
import Logout from '@mui/icons-material/Logout';
import PersonOffOutlined from '@mui/icons-material/PersonOffOutlined';
import PersonOutlined from '@mui/icons-material/PersonOutlined';
import PrivacyTipOutlined from '@mui/icons-material/PrivacyTipOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import SupportAgentOutlined from '@mui/icons-material/SupportAgentOutlined';
import SystemUpdateOutlined from '@mui/icons-material/SystemUpdateOutlined';
import VerifiedOutlined from '@mui/icons-material/VerifiedOutlined';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { navigator, type PageDefinition } from '@/core/navigator';
import { DocumentService } from '@/modules/about/document_service';
import { AppInformation } from '@/platform/app_information';
import { AppPage } from '@/widgets/app_page';
import { CardStack, ListCard, ListItem } from '@/widgets/list_card';
import { useService } from '@/widgets/navigation/page_context';
import { AuthController } from './auth_controller';
import { CertificatesView } from './certificates_view';
import { maker } from './maker';
import { checkForNewVersion, confirmLogout, logout, openCustomerService } from './profile_actions';
import styles from './profile_view.module.css';
import { UserAvatar } from './user_avatar';

/**
 * Returns a handler instead of navigating, so it can be called while rendering and takes effect at
 * the tap. The union of routes lets the type checker catch a misspelled one.
 */
const open = (route: '/subject-tag-management' | '/user/profile' | '/auth/login') => () =>
  void navigator.toNamed(route);

/** The student's account and everything about the application itself. */
function ProfileView() {
  // This component is no observer, so what changes with the login must be read inside the
  // observers it contains, or the page would not follow.
  const documents = useService(DocumentService);
  const { version } = useService(AppInformation);
  return (
    <AppPage title="我的">
      <CardStack>
        <UserCard />
        <ListCard title="快捷操作">
          <InformationItem />
          <ListItem icon={<SchoolOutlined />} title="学科管理" onTap={open('/subject-tag-management')} />
          <VersionItem version={version} />
        </ListCard>
        <ListCard title="关于我们">
          <ListItem icon={<SupportAgentOutlined />} title="联系我们" onTap={openCustomerService} />
          <ListItem icon={<ArticleOutlined />} title="用户服务协议" onTap={() => documents.showTermsOfService()} />
          <ListItem icon={<PrivacyTipOutlined />} title="隐私政策" onTap={() => documents.showPrivacyPolicy()} />
          <ListItem
            icon={<VerifiedOutlined />}
            title="相关证照"
            onTap={() => void navigator.to({ view: CertificatesView }, { transition: 'slide-left' })}
          />
          <SignInItem />
          <ListItem
            icon={<FlagOutlined />}
            title="举报入口"
            text="如有不当内容请联系举报"
            onTap={openCustomerService}
          />
          <ListItem
            icon={<PersonOffOutlined />}
            title="注销"
            text={'点击联系客服\n最长不超过15个工作日完成处理'}
            onTap={openCustomerService}
          />
        </ListCard>
        <footer className={styles.footer}>
          版本 {version}
          <br />
          通义千问 网信算备
          <br />
          {maker.modelFiling}
        </footer>
      </CardStack>
    </AppPage>
  );
}

const UserCard = observer(() => {
  const { isLoggedIn, isRestoring, currentUser } = useService(AuthController);
  // Title and second line for when nobody is signed in. During the restoring they ask for patience
  // instead of a login, and the card is disabled, because it is not yet known which of the two
  // pages a tap should open.
  const invitation = isRestoring ? ['加载中…', '正在读取账号信息'] : ['点击登录', '登录后享受完整功能'];
  // An empty nickname falls back to the general word just like a missing one, since || is used and
  // not ??. In the same way an empty avatar becomes null and the icon is shown.
  return (
    <button
      type="button"
      className={styles.user}
      disabled={isRestoring}
      onClick={open(isLoggedIn ? '/user/profile' : '/auth/login')}
    >
      <span className={styles.avatar}>
        <UserAvatar
          avatar={(isLoggedIn && currentUser?.avatar) || null}
          fallback={<PersonOutlined fontSize="large" />}
        />
      </span>
      <span className={styles.texts}>
        <b>{isLoggedIn ? currentUser?.nickname || '用户' : invitation[0]}</b>
        <small>{isLoggedIn ? '已登录' : invitation[1]}</small>
      </span>
      <ChevronRight color="disabled" />
    </button>
  );
});

/**
 * Opens the same two routes as the card above, so a tap without a login leads to the login page
 * and not to an empty profile.
 */
const InformationItem = observer(() => {
  const { isLoggedIn, isRestoring } = useService(AuthController);
  return (
    <ListItem
      icon={<BadgeOutlined />}
      title="我的信息"
      isBusy={isRestoring}
      onTap={open(isLoggedIn ? '/user/profile' : '/auth/login')}
    />
  );
});

/**
 * One item for both directions. The hooks stand before the early return because React needs the
 * same hooks in each render, also when isLoggedIn changes while the component stays mounted.
 */
const SignInItem = observer(() => {
  const auth = useService(AuthController);
  const [isLeaving, setLeaving] = useState(false);
  if (!auth.isLoggedIn) {
    return <ListItem icon={<Login />} title="登录" isBusy={auth.isRestoring} onTap={open('/auth/login')} />;
  }
  // The item turns busy only after the confirmation, so a cancelled dialog leaves it as it was.
  // The flag is dropped after the attempt because a sign-out can end unfinished, and the student
  // must be able to try it again.
  const leave = async () => {
    if (!(await confirmLogout())) return;
    setLeaving(true);
    await logout(auth);
    setLeaving(false);
  };
  return <ListItem icon={<Logout />} title="退出登录" isBusy={isLeaving} onTap={leave} />;
});

/**
 * Keeps the busy flag to itself, so a search redraws this row alone.
 */
function VersionItem({ version }: { version: string }) {
  const [isChecking, setChecking] = useState(false);
  // A failed search is caught inside checkForNewVersion, which is why the flag is reset here
  // without a finally. The item is busy until the search is over, not until an update has been
  // loaded or installed.
  const check = async () => {
    setChecking(true);
    await checkForNewVersion(version);
    setChecking(false);
  };
  return (
    <ListItem
      icon={<SystemUpdateOutlined />}
      title={`版本更新（${version}）`}
      text={isChecking ? '正在检查...' : undefined}
      isBusy={isChecking}
      onTap={check}
    />
  );
}

export const page: PageDefinition = { view: ProfileView };
