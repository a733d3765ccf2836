import { when } from 'mobx';
import { registry } from '@/core/registry';
import { runningQuestions } from './dash_scope_service';
import { isModelFailureText, reasonOfFailure } from './failure_texts';
import { QwenProvider } from './qwen_provider';

/**
 * The model's whole answer to one question. Throws when there is none: a failure text is no answer. Whoever asks tells
 * the student, or does without.
 */
export async function askModel(prompt: string, signal?: AbortSignal): Promise<string> {
  let answer = '';
  for await (const chunk of registry.find(QwenProvider).generateStream(prompt, { isQuiet: true, signal })) {
    if (isModelFailureText(chunk)) throw new Error(reasonOfFailure(chunk));
    answer += chunk;
  }
  signal?.throwIfAborted();
  if (answer.trim() === '') throw new Error('响应为空');
  return answer;
}

/** As `askModel`, for what no student waits for: it gives way to every other question, and is asked again after it. */
export async function askModelAside(prompt: string): Promise<string> {
  for (;;) {
    await when(() => runningQuestions() === 0);
    const givingWay = new AbortController();
    const stopWatching = when(
      () => runningQuestions() > 1,
      () => givingWay.abort(),
    );
    try {
      return await askModel(prompt, givingWay.signal);
    } catch (error) {
      if (!givingWay.signal.aborted) throw error;
    } finally {
      stopWatching();
    }
  }
}
