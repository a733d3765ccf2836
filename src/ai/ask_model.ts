import { registry } from '@/core/registry';
import { isModelFailureText, reasonOfFailure } from './failure_texts';
import { QwenProvider } from './qwen_provider';

/**
 * The model's whole answer to one question. Throws when there is none: a failure text is no answer. Whoever asks tells
 * the student, or does without.
 */
export async function askModel(prompt: string): Promise<string> {
  let answer = '';
  for await (const chunk of registry.find(QwenProvider).generateStream(prompt, { isQuiet: true })) {
    if (isModelFailureText(chunk)) throw new Error(reasonOfFailure(chunk));
    answer += chunk;
  }
  if (answer.trim() === '') throw new Error('响应为空');
  return answer;
}
