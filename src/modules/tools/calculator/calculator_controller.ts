import { makeAutoObservable, observableRef } from 'mobx';
import { describeError, log } from '@/base/log';
import { registry } from '@/core/registry';
import { functionNames } from '@/models/calculation/arithmetic';
import { evaluateExpression } from '@/models/calculation/evaluate_expression';
import { formatResult } from '@/models/calculation/format_result';
import { Haptics } from '@/platform/haptics';

const longestHistory = 50;
const equals = ' = ';
const insertedAsNamed = ['e', '^', '(', ')', '!', 'mod', '1/'];

function insertionOf(name: string): string {
  if (functionNames.includes(name)) return `${name}(`;
  if (name === 'π') return 'pi';
  return insertedAsNamed.includes(name) ? name : '';
}

/** The scientific calculator behind its keys. Nothing of it is stored: each one on the screen begins afresh. */
export class CalculatorController {
  /** As typed. An evaluation leaves it as it is. */
  expression = '';
  result = '0';
  /** Until the next key: a digit or a function then begins anew, a sign goes on with the expression. */
  justCalculated = false;
  hasError = false;
  /** "2+3 = 5", the newest first. */
  history: readonly string[] = [];
  /** Otherwise angles are in radians. */
  isDegreeMode = true;
  readonly #haptics = registry.find(Haptics);

  constructor() {
    makeAutoObservable(this, { history: observableRef }, { autoBind: true });
  }

  input(text: string): void {
    if (this.justCalculated && /^\d$/.test(text)) this.clear();
    this._append(text);
  }

  /** Takes the name of a function, a constant or a sign; others add nothing. */
  inputFunction(name: string): void {
    if (this.justCalculated) this.clear();
    this._append(insertionOf(name));
  }

  clear(): void {
    this.expression = '';
    this.result = '0';
    this.justCalculated = false;
    this.hasError = false;
  }

  /** Takes back the last character. */
  clearEntry(): void {
    if (this.expression === '') return;
    this.expression = this.expression.slice(0, -1);
    if (this.expression !== '') return;
    this.result = '0';
    this.justCalculated = false;
  }

  toggleAngleMode(): void {
    this.isDegreeMode = !this.isDegreeMode;
  }

  selectFromHistory(entry: string): void {
    this.expression = entry.split(equals)[0]!;
    this.justCalculated = false;
    this.hasError = false;
  }

  calculate(): void {
    if (this.expression === '') return;
    this.justCalculated = true;
    try {
      this.result = formatResult(evaluateExpression(this.expression, this.isDegreeMode));
      this.hasError = false;
      this.history = [this.expression + equals + this.result, ...this.history].slice(0, longestHistory);
    } catch (error) {
      log(`计算 ${this.expression} 失败: ${describeError(error)}`);
      this.result = '错误';
      this.hasError = true;
    }
    this.#haptics.tap(this.hasError ? 'heavy' : 'light');
  }

  private _append(text: string): void {
    this.expression += text;
    this.justCalculated = false;
    this.hasError = false;
  }
}
