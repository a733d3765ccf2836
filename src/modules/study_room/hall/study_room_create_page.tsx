import Settings from '@mui/icons-material/Settings';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { useState } from 'react';
import { visibleText } from '@/base/text';
import { formatClock } from '@/base/time_texts';
import type { PageDefinition } from '@/core/navigator';
import { StudySchedule } from '@/models/study_schedule';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { StudyRoomController } from '../session/study_room_controller';
import { openStudyPage } from '../study/open_study_page';
import styles from './form_rows.module.css';
import { NightCard, NightPage } from './night_page';
import { NumberRow, SchedulePickerWidget } from './schedule_picker_widget';

/** More would be refused. */
const longestName = 50;
/** The end is told as of the moment at which the schedule was chosen. */
const planned = (schedule: StudySchedule) => ({ schedule, end: schedule.getEstimatedEndTime() });

function StudyRoomCreatePage() {
  const page = usePage();
  const session = useService(StudyRoomController);
  const [name, setName] = useState('');
  const [{ schedule, end }, setPlan] = useState(() => planned(new StudySchedule(40, 10, 2)));
  const [maxMembers, setMaxMembers] = useState(3);
  const [isCreating, setCreating] = useState(false);

  const create = async () => {
    setCreating(true);
    const room = await session.createRoom({ name: visibleText(name) || null, maxMembers, schedule }, page);
    setCreating(false);
    if (!room) return;
    openStudyPage(room.roomId!);
    page.close();
  };
  return (
    <NightPage title="创建自习室">
      <FormCard title="房间名称">
        <input
          className={styles.name}
          aria-label="房间名称"
          placeholder="请输入房间名称（可选）"
          autoComplete="off"
          maxLength={longestName}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
      </FormCard>
      <FormCard title="自习安排">
        <SchedulePickerWidget schedule={schedule} onChange={(chosen) => setPlan(planned(chosen))} />
      </FormCard>
      <FormCard title="房间设置">
        <NumberRow
          label="最大人数"
          numbers={[2, 3, 4, 5, 6, 7, 8, 9]}
          unit="人"
          value={maxMembers}
          onChange={setMaxMembers}
        />
        <TextRow label="房间类型" text="仅邀请" />
      </FormCard>
      <FormCard title="预计时间">
        <TextRow label="总时长" text={`${schedule.totalMinutes}分钟`} />
        <TextRow label="预计结束" text={formatClock(end)} />
      </FormCard>
      <Button className={styles.create} variant="contained" disabled={isCreating} onClick={() => void create()}>
        {isCreating ? <CircularProgress size={20} thickness={4} color="inherit" aria-label="正在创建" /> : '创建房间'}
      </Button>
    </NightPage>
  );
}

const FormCard = ({ title, children }: Parameters<typeof NightCard>[0]) => (
  <NightCard
    title={
      <>
        <Settings />
        {title}
      </>
    }
  >
    {children}
  </NightCard>
);

const TextRow = ({ label, text }: { label: string; text: string }) => (
  <div className={styles.row}>
    {label}
    <span>{text}</span>
  </div>
);

export const page: PageDefinition = { view: StudyRoomCreatePage, isNight: true };
