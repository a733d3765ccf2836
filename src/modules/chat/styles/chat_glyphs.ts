import ArrowUpward from '@mui/icons-material/ArrowUpward';
import AttachFile from '@mui/icons-material/AttachFile';
import AutoAwesome from '@mui/icons-material/AutoAwesome';
import Close from '@mui/icons-material/Close';
import ContentCopy from '@mui/icons-material/ContentCopy';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Mic from '@mui/icons-material/Mic';
import Stop from '@mui/icons-material/Stop';

/** The pictures of the chat, by the code points that its styles name them with. */
export const chatGlyphs = {
  59392: ArrowUpward,
  59393: AutoAwesome,
  59395: AttachFile,
  59396: Stop,
  59397: Mic,
  59398: Close,
  59401: EditOutlined,
  59402: ContentCopy,
} as const;

export type ChatGlyph = keyof typeof chatGlyphs;
