/*
 * Chooses the prompt for photographed pages by mode, subject and the student's instruction. A
 * missing subject leads to a prompt that leaves the kind of content open; a known one brings its
 * own guidance, and an unknown one gets general wording. Both ways of asking, with and without an
 * instruction of the student, end in the same two helpers below.
 */
import { contentDetectionPrompt } from './content_detection_prompt';
import { plainOrganizingPrompt, subjectOrganizingPrompt } from './organizing_prompts';
import { generalSolvingPrompt, openSolvingPrompt, subjectSolvingPrompt } from './solving_prompts';
import { findSubject } from './subjects/subjects';

/** The instructions that travel with photographed pages. The mode is "solve" or "organize". */
export class PromptTemplates {
  static getPromptByType(mode: string, subject?: string | null): string {
    return mode === 'organize'
      ? PromptTemplates.contentOrganizing(subject, '')
      : PromptTemplates.problemSolving(subject, '');
  }

  /**
   * Only null and undefined leave the subject open. An empty string goes on to the lookup and ends
   * in the general prompt.
   */
  static problemSolving(subject: string | null | undefined, instruction: string): string {
    return subject == null ? openSolvingPrompt(instruction) : solving(subject, instruction);
  }

  static contentOrganizing(subject: string | null | undefined, instruction: string): string {
    if (subject == null) return contentDetectionPrompt(instruction);
    // Must follow the null check, because toLowerCase needs a string. "Other" in any case comes
    // here, while "其他" goes on to the helper.
    if (subject === '' || subject.toLowerCase() === 'other') return plainOrganizingPrompt;
    return organizing(subject, instruction);
  }

  /** What the student typed comes first and overrules the system's own guidance. */
  static customPrompt(
    mode: string,
    instruction: string,
    { subjectType }: { subjectType?: string | null } = {},
  ): string {
    let base: string;
    // Without a subject, solving uses "other" and so the general prompt, not the open one.
    if (mode === 'solve') base = solving(subjectType ?? 'other', instruction);
    else base = subjectType == null ? contentDetectionPrompt(instruction) : organizing(subjectType, instruction);
    return `# 用户特定指示
${instruction}

# 非常重要：指令指南
请优先按照上述用户指示"${instruction}"处理图片内容，同时参考下面的系统指导获得更好的输出结构，如用户指示"${instruction}"与下面的指导矛盾或不相符时，按照用户指示产生结果。

${base}
`;
  }
}

function solving(subject: string, instruction: string): string {
  const known = findSubject(subject);
  return known ? subjectSolvingPrompt(known, instruction) : generalSolvingPrompt(instruction);
}

function organizing(subject: string, instruction: string): string {
  const known = findSubject(subject);
  // "音乐" is unknown and stands for itself, whereas "其他" would make no sense as a subject and
  // becomes "各学科".
  const isOther = ['other', '其他'].includes(subject.toLowerCase());
  return subjectOrganizingPrompt(
    known ? (known.label ?? known.name) : isOther ? '各学科' : subject,
    known,
    instruction,
  );
}
