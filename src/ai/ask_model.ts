import { when } from 'mobx';
import { registry } from '@/core/registry';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { runningQuestions } from './dash_scope_service';
import { isModelFailureText, isRefusal, type Prospect, prospectAfter, reasonOfFailure } from './failure_texts';
import { QwenProvider } from './qwen_provider';
import { withPiece } from './spoken_text';

/** The model has given no answer. The message is for the student. */
export class NoAnswer extends Error {
  override readonly name = 'NoAnswer';

  readonly prospect: Prospect;

  constructor(failure: string) {
    // Only in the chat does it help to propose another topic.
    super(isRefusal(failure) ? '内容涉及敏感话题' : reasonOfFailure(failure));
    this.prospect = prospectAfter(failure);
  }
}

/**
 * The model's whole answer to one question. Throws a `NoAnswer` when there is none: a failure text is no answer. Whoever
 * asks tells the student, or does without.
 */
export async function askModel(prompt: string): Promise<string> {
  let answer = '';
  for await (const chunk of registry.find(QwenProvider).generateStream(prompt, { isQuiet: true })) {
    if (isModelFailureText(chunk)) throw new NoAnswer(chunk);
    answer = withPiece(answer, chunk);
  }
  if (answer.trim() === '') throw new NoAnswer('响应为空');
  return answer;
}

/**
 * As `askModel`, for what no student waits for: it begins when no other question is being answered, and not while the
 * application is hidden. What was sent is paid for, so it may finish.
 */
export async function askModelAside(prompt: string): Promise<string> {
  const lifecycle = registry.find(AppLifecycle);
  await when(() => runningQuestions() === 0 && lifecycle.isInForeground);
  return askModel(prompt);
}
