import { copyText } from '@/widgets/copy_text';

export const copyPassage = (text: string) => copyText(text, '已将选中文本复制到剪贴板', { duration: 1000 });
