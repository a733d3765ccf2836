import { makeAutoObservable, runInAction } from 'mobx';
import type { Draft } from '@/core/drafts';
import { subjectNames } from '@/models/tag_model';
import type { PhotoSource } from '@/platform/photo_picker';
import { takePhotoFile } from './photo_file';
import { promptLabels } from './prompt_labels';

const maxImages = 3;

export interface ImageProcessingOptions {
  /** The pictures to begin with, as paths of `AppFiles`. */
  images: readonly string[];
  title: string;
  /** Names the button. With "解题" in it, the student is offered instructions for solving problems. */
  confirmText: string;
  showPromptInput: boolean;
  initialSubject?: string | null;
  initialPrompt?: string;
  readOnlyImages?: boolean;
  /** Holds the question where the student comes back to it. */
  left?: Draft<object>;
  /** Puts a picture that is added where it can stay. */
  keep: (image: string) => Promise<string>;
  /** Hears of each change, because the phone may end the application at any moment, above all for the camera. */
  onChange: (context: ProcessingContext) => void;
}

/** What the student chose in the image sheet. It belongs to one question, so nothing of it can go out with the next. */
export interface ProcessingContext {
  /** One to three pictures, as paths of `AppFiles`. */
  readonly imageFiles: readonly string[];
  /** Empty when the student gave none. */
  readonly customPrompt: string;
  readonly subject: string | null;
}

/** Pictures, subject and instruction of one question to the model while the student puts them together. */
export class ImageProcessing {
  images: readonly string[];
  subject: string | null;
  prompt: string;
  /** The subject given at the start comes first, also when it is none of the usual ones. */
  readonly subjects: readonly string[];

  constructor(readonly options: ImageProcessingOptions) {
    const { images, initialSubject, initialPrompt = '' } = options;
    this.images = images;
    this.subject = initialSubject ?? null;
    this.prompt = initialPrompt;
    this.subjects = [...new Set([...(initialSubject ? [initialSubject] : []), ...subjectNames])];
    makeAutoObservable(this, { options: false, subjects: false }, { autoBind: true });
  }

  get promptLabels(): readonly string[] {
    return promptLabels(this.options.confirmText.includes('解题'), this.subject);
  }

  get canAdd(): boolean {
    return !this.options.readOnlyImages && this.images.length < maxImages;
  }

  get canRemove(): boolean {
    return !this.options.readOnlyImages && this.images.length > 1;
  }

  /** Choosing the chosen subject again gives it up. A ready-made instruction goes with its subject, typed words stay. */
  toggleSubject(subject: string | null): void {
    if (this.promptLabels.includes(this.prompt)) this.prompt = '';
    this.subject = this.subject === subject ? null : subject;
  }

  togglePromptLabel(label: string): void {
    this.prompt = this.prompt === label ? '' : label;
  }

  setPrompt(prompt: string): void {
    this.prompt = prompt;
  }

  removeImage(image: string): void {
    if (this.canRemove) this.images = this.images.filter((other) => other !== image);
  }

  async addImage(source: PhotoSource): Promise<void> {
    const photo = await takePhotoFile(source, { title: '请截取内容' });
    const image = photo && (await this.options.keep(photo));
    runInAction(() => {
      if (image && this.canAdd) this.images = [...this.images, image];
    });
  }

  get context(): ProcessingContext {
    return { imageFiles: this.images, customPrompt: this.prompt.trim(), subject: this.subject };
  }
}
