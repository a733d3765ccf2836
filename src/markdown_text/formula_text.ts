/** What the commands of school formulas stand for. Those that aren't here only set the look. */
const signs: Readonly<Record<string, string>> = Object.fromEntries(
  `times × cdot · div ÷ pm ± mp ∓ ast * leq ≤ le ≤ leqslant ≤ geq ≥ ge ≥ geqslant ≥ neq ≠ ne ≠ approx ≈ equiv ≡ sim ∼
  cong ≌ propto ∝ lt < gt > ll ≪ gg ≫ infty ∞ angle ∠ triangle △ perp ⊥ parallel ∥ odot ⊙ parallelogram ▱ circ ° degree °
  celsius ℃ because ∵ therefore ∴ in ∈ notin ∉ subset ⊂ subseteq ⊆ supset ⊃ cup ∪ cap ∩ varnothing ∅ emptyset ∅ forall ∀
  exists ∃ neg ¬ land ∧ wedge ∧ lor ∨ vee ∨ to → rightarrow → longrightarrow → leftarrow ← Rightarrow ⇒ Leftarrow ⇐
  Leftrightarrow ⇔ leftrightarrow ↔ rightleftharpoons ⇌ xrightarrow → uparrow ↑ downarrow ↓ mapsto ↦ sum ∑ prod ∏ int ∫
  partial ∂ nabla ∇ prime ′ ldots … cdots … dots … vdots ⋮ alpha α beta β gamma γ delta δ epsilon ε varepsilon ε zeta ζ
  eta η theta θ vartheta θ iota ι kappa κ lambda λ mu μ nu ν xi ξ pi π rho ρ sigma σ tau τ upsilon υ phi φ varphi φ chi χ
  psi ψ omega ω Gamma Γ Delta Δ Theta Θ Lambda Λ Xi Ξ Pi Π Sigma Σ Phi Φ Psi Ψ Omega Ω lbrace { rbrace } Rt Rt`
    .split(/\s+/)
    .map((word, index, words) => [word, words[index + 1]!])
    .filter((_, index) => index % 2 === 0),
);

const functions = /^(?:arc)?(?:sin|cos|tan|cot|sec|csc)$|^(?:log|ln|lg|lim|max|min|exp|det|gcd)$/;
const raised: Readonly<Record<string, string>> = Object.fromEntries(
  [...'0123456789+-=()n'].map((character, index) => [character, '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁼⁽⁾ⁿ'[index]!]),
);

/** Nobody reads more in one line. */
const longest = 1000;

/**
 * A formula in one line of text, as a student would type it: "\frac{1}{2}mv^2" is "1/2mv²". Indices stand as in "CO2",
 * so that a search finds them.
 */
export function formulaToText(tex: string): string {
  const pieces =
    tex.slice(0, longest).match(/\\(?:begin|end) *\{[^{}]*\}(?:\{[^{}]*\})?|\\[A-Za-z]+ *|__+|\\?[\s\S]/g) ?? [];
  const text = new FormulaReader(pieces).readAll();
  return text.replace(/ +(?=[ ^⁰¹²³⁴-⁹⁺⁻ⁿ])/g, '').trim();
}

class FormulaReader {
  #next = 0;
  readonly #pieces: readonly string[];

  constructor(pieces: readonly string[]) {
    this.#pieces = pieces;
  }

  readAll(): string {
    let text = '';
    while (this.#next < this.#pieces.length) text += this.#readUntil('}');
    return text;
  }

  #readUntil(end: string): string {
    let text = '';
    while (this.#next < this.#pieces.length) {
      if (this.#pieces[this.#next] === end) {
        this.#next++;
        break;
      }
      text += this.#readPiece();
    }
    return text;
  }

  /** A sign, or a command with what belongs to it. */
  #readPiece(): string {
    const piece = this.#pieces[this.#next++] ?? '';
    if (piece === '{') return this.#readUntil('}');
    if (piece === '^') return raise(this.#readPiece());
    if (piece === '_') return '';
    if (piece === '&' || piece === '~') return ' ';
    if (!piece.startsWith('\\')) return piece;
    const name = piece.slice(1).trimEnd();
    if (/^[cdt]?frac$/.test(name)) return `${term(this.#readPiece())}/${term(this.#readPiece())}`;
    if (name === 'sqrt') {
      const root = this.#pieces[this.#next] === '[' ? this.#readUntil(']').slice(1) : '';
      return `${root}√${term(this.#readPiece())}`;
    }
    if (functions.test(name)) return `${name} `;
    if (/^[{}%$#&_]$/.test(name)) return name;
    return signs[name] ?? (/^(?:[^A-Za-z]|q?quad)$/.test(name) ? ' ' : '');
  }
}

const term = (text: string) => (/^[^-+*/ =]*$/.test(text.trim()) ? text.trim() : `(${text.trim()})`);

function raise(power: string): string {
  if (/^[°′℃]/.test(power)) return power;
  const characters = [...power.trim()].map((character) => raised[character]);
  return characters.includes(undefined) ? `^${term(power)}` : characters.join('');
}
