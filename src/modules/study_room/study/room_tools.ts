import CalculateOutlined from '@mui/icons-material/CalculateOutlined';
import CameraEnhanceOutlined from '@mui/icons-material/CameraEnhanceOutlined';
import ErrorOutlined from '@mui/icons-material/ErrorOutlined';
import FaceRounded from '@mui/icons-material/FaceRounded';
import GradeOutlined from '@mui/icons-material/GradeOutlined';
import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined';
import NoteAddOutlined from '@mui/icons-material/NoteAddOutlined';
import QuizOutlined from '@mui/icons-material/QuizOutlined';
import { changeAvatar } from './change_avatar';
import {
  openCalculator,
  openChat,
  openErrorBook,
  openGradeInput,
  openNoteInput,
  openNotes,
  openPhotoSolver,
} from './study_tools';
import type { StudyTool } from './tool_strip';

/** At hand while a room studies. */
export const roomTools: readonly StudyTool[] = [
  { label: '拍一拍', Icon: CameraEnhanceOutlined, color: '#64b5f6', onTap: openPhotoSolver },
  { label: '记一记', Icon: NoteAddOutlined, color: '#81c784', onTap: openNoteInput },
  { label: '问一问', Icon: QuizOutlined, color: '#ff8a65', onTap: openChat },
  { label: '错题本', Icon: ErrorOutlined, color: '#e57373', onTap: openErrorBook },
  { label: '笔记本', Icon: LibraryBooksOutlined, color: '#ba68c8', onTap: openNotes },
  { label: '成绩录入', Icon: GradeOutlined, color: '#ffb74d', onTap: openGradeInput },
  { label: '计算器', Icon: CalculateOutlined, color: '#4db6ac', onTap: openCalculator },
  { label: '换头像', Icon: FaceRounded, color: '#9c27b0', onTap: changeAvatar },
];
