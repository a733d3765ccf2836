/*
 * Shows the signed-in student's picture, nickname, phone number and registration date, or an
 * invitation to log in. The page observes AuthController, so signing in or out swaps the two views
 * and an edited nickname appears without a reload. The editing itself is left to editAvatar and
 * editNickname, which receive the controller; nothing is kept in local state.
 */
import BadgeOutlined from '@mui/icons-material/BadgeOutlined';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import ChevronRight from '@mui/icons-material/ChevronRight';
import FavoriteBorder from '@mui/icons-material/FavoriteBorder';
import Person from '@mui/icons-material/Person';
import PhoneOutlined from '@mui/icons-material/PhoneOutlined';
import PhotoCamera from '@mui/icons-material/PhotoCamera';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { navigator, type PageDefinition } from '@/core/navigator';
import type { UserModel } from '@/models/user_model';
import { AppPage } from '@/widgets/app_page';
import { EmptyState } from '@/widgets/empty_state';
import { CardStack } from '@/widgets/list_card';
import { useService } from '@/widgets/navigation/page_context';
import { AuthController } from './auth_controller';
import { editAvatar } from './avatar_editing';
import { editNickname } from './profile_actions';
import { formatFriendshipDays, formatPhone, formatRegistrationDate } from './profile_texts';
import { UserAvatar } from './user_avatar';
import styles from './user_profile_page.module.css';

/** The student's own data; picture and nickname can be changed. */
const UserProfilePage = observer(() => {
  // isLoggedIn has to be checked before currentUser is read, because the signed-in view takes a
  // user that is not null.
  const auth = useService(AuthController);
  return (
    <AppPage title="个人资料">
      {auth.isLoggedIn ? <LoggedInView auth={auth} user={auth.currentUser!} /> : <NotLoggedInView />}
    </AppPage>
  );
});

/**
 * Leads to the login route, whose guard lets only visitors without a sign-in through.
 */
function NotLoggedInView() {
  return (
    <EmptyState
      icon={<Person />}
      title="请先登录"
      text="登录后查看和编辑个人信息"
      action={
        <Button variant="contained" onClick={() => navigator.toNamed('/auth/login')}>
          立即登录
        </Button>
      }
    />
  );
}

/**
 * The controller's isLoading locks the picture button and turns its camera into a spinner, so a
 * second change of picture can't be started from here meanwhile. Only the nickname row is a
 * button; the others are plain rows. An empty nickname is treated like a missing one and reads
 * 未设置.
 */
const LoggedInView = observer(({ auth, user }: { auth: AuthController; user: UserModel }) => (
  <CardStack>
    <section className={`${styles.card} ${styles.portrait}`}>
      <button
        type="button"
        className={styles.avatar}
        aria-label="更换头像"
        disabled={auth.isLoading}
        onClick={() => void editAvatar(auth)}
      >
        <UserAvatar avatar={user.avatar} fallback={<DefaultAvatar />} />
        <span className={styles.badge}>
          {auth.isLoading ? <CircularProgress size={16} color="inherit" /> : <PhotoCamera fontSize="inherit" />}
        </span>
      </button>
      <span className={styles.hint}>轻点编辑头像</span>
    </section>
    <section className={styles.card}>
      <button type="button" className={styles.row} onClick={() => void editNickname(auth)}>
        <InfoItem icon={<BadgeOutlined />} label="昵称" value={user.nickname || '未设置'} />
        <span className={styles.edit}>编辑</span>
        <ChevronRight color="disabled" />
      </button>
      <div className={styles.row}>
        <InfoItem icon={<PhoneOutlined />} label="手机号" value={formatPhone(user.phone)} />
      </div>
      <div className={styles.row}>
        <InfoItem icon={<CalendarMonthOutlined />} label="我们相识于" value={formatRegistrationDate(user.createdAt)} />
      </div>
      <div className={styles.row}>
        <InfoItem icon={<FavoriteBorder />} label="交了多久朋友" value={formatFriendshipDays(user.createdAt)} />
      </div>
    </section>
  </CardStack>
));

/**
 * Returns a fragment, so icon and texts become direct children of the row around them, be it a
 * button or a div, and line up with whatever else the row holds.
 */
function InfoItem({ icon, label, value }: { icon: ReactNode; label: string; value: string }) {
  return (
    <>
      <span className={styles.icon}>{icon}</span>
      <span className={styles.texts}>
        <small>{label}</small>
        {value}
      </span>
    </>
  );
}

/**
 * UserAvatar shows this when there is no picture, when the student removed it, and when it fails
 * to load.
 */
function DefaultAvatar() {
  return (
    <span className={styles.default}>
      <Person />
    </span>
  );
}

export const page: PageDefinition = {
  view: UserProfilePage,
};
