import Settings from '@mui/icons-material/Settings';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { visibleText } from '@/base/text';
import { formatClock } from '@/base/time_texts';
import type { PageDefinition } from '@/core/navigator';
import type { StudyRoomModel } from '@/models/study_room_model';
import { StudySchedule } from '@/models/study_schedule';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { useTypedText } from '@/widgets/use_typed_text';
import { StudyRoomController } from '../session/study_room_controller';
import { openStudyPage } from '../study/open_study_page';
import styles from './form_rows.module.css';
import { NightCard, NightPage } from './night_page';
import { NumberRow, SchedulePickerWidget } from './schedule_picker_widget';

/** More would be refused. */
const longestName = 50;
/** The end is told as of the moment at which the schedule was chosen. */
const planned = (schedule: StudySchedule) => ({ schedule, end: schedule.getEstimatedEndTime() });

const StudyRoomCreatePage = observer(() => {
  const page = usePage();
  const session = useService(StudyRoomController);
  const { draft, text: name, type, save } = useTypedText('study-room/name');
  const isCreating = draft.isSaving;
  const [{ schedule, end }, setPlan] = useState(() => planned(new StudySchedule(40, 10, 2)));
  const [maxMembers, setMaxMembers] = useState(3);

  const create = async () => {
    let room = null as StudyRoomModel | null;
    await save(async (typed) => {
      room = await session.createRoom({ name: visibleText(typed) || null, maxMembers, schedule }, page);
      return room !== null;
    });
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
          readOnly={isCreating}
          onChange={(event) => type(event.target.value)}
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
});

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
