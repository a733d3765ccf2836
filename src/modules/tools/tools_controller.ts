import { makeAutoObservable } from 'mobx';

/** The tools of the hub, and the one on the screen. All pages that show the hub share it. */
export class ToolsController {
  static readonly lives = 'always';
  readonly tools = [
    { index: 0, name: '倒数日', iconKey: 'countdown' },
    { index: 1, name: '记成绩', iconKey: 'grade' },
    { index: 2, name: '计算器', iconKey: 'calculator' },
  ] as const;
  currentIndex = 0;

  constructor() {
    makeAutoObservable(this, { tools: false }, { autoBind: true });
  }

  get currentToolName(): string {
    return this.tools[this.currentIndex]!.name;
  }

  /** A place without a tool changes nothing. */
  switchTool(index: number): void {
    if (this.tools[index]) this.currentIndex = index;
  }
}
