/** Pairs of a name and what it stands for. */
const named = (pairs: string): ReadonlyMap<string, string> =>
  new Map(Array.from(pairs.matchAll(/(\S+)\s+(\S+)/g), ([, name, character]) => [name!, character!]));

/** The commands of school formulas that are one sign. */
const signs =
  named(`times × cdot · div ÷ pm ± mp ∓ ast * leq ≤ le ≤ leqslant ≤ geq ≥ ge ≥ geqslant ≥ neq ≠ ne ≠ approx ≈
  equiv ≡ sim ∼ cong ≌ propto ∝ lt < gt > ll ≪ gg ≫ infty ∞ angle ∠ triangle △ perp ⊥ parallel ∥ odot ⊙ parallelogram ▱
  circ ° degree ° textdegree ° celsius ℃ permil ‰ ohm Ω because ∵ therefore ∴ in ∈ notin ∉ subset ⊂ subseteq ⊆ supset ⊃
  cup ∪ cap ∩ varnothing ∅ emptyset ∅ forall ∀ exists ∃ neg ¬ land ∧ wedge ∧ lor ∨ vee ∨ to → rightarrow →
  longrightarrow → leftarrow ← Rightarrow ⇒ Leftarrow ⇐ Leftrightarrow ⇔ leftrightarrow ↔ rightleftharpoons ⇌
  xrightarrow → uparrow ↑ downarrow ↓ mapsto ↦ sum ∑ prod ∏ int ∫ partial ∂ nabla ∇ prime ′ ldots … cdots … dots …
  vdots ⋮ alpha α beta β gamma γ delta δ epsilon ε varepsilon ε zeta ζ eta η theta θ vartheta θ iota ι kappa κ lambda λ
  mu μ nu ν xi ξ pi π rho ρ sigma σ tau τ upsilon υ phi φ varphi φ chi χ psi ψ omega ω Gamma Γ Delta Δ Theta Θ Lambda Λ
  Xi Ξ Pi Π Sigma Σ Phi Φ Psi Ψ Omega Ω lbrace { rbrace } Rt Rt frown ⌒
  mid | nmid ∤ vert | Vert ‖ nparallel ∦ complement ∁ setminus ∖ ni ∋ subsetneq ⊊ subsetneqq ⫋ nsubseteq ⊈ supseteq ⊇
  supsetneq ⊋ supsetneqq ⫌ nsupseteq ⊉ bigcup ⋃ bigcap ⋂ langle ⟨ rangle ⟩ lfloor ⌊ rfloor ⌋ lceil ⌈ rceil ⌉ leqq ≦
  geqq ≧ simeq ≃ backsim ∽ ncong ≇ bot ⊥ lnot ¬ nexists ∄ iff ⇔ implies ⇒ Longrightarrow ⇒ Longleftrightarrow ⇔
  longleftarrow ← longleftrightarrow ↔ leftrightharpoons ⇋ updownarrow ↕ nearrow ↗ searrow ↘ nwarrow ↖ swarrow ↙ oplus ⊕
  ominus ⊖ otimes ⊗ bullet • star ⋆ bigstar ★ square □ Box □ blacksquare ■ diamond ⋄ Diamond ◇ bigcirc ○ bigtriangleup △
  blacktriangle ▲ triangledown ▽ checkmark ✓ measuredangle ∡ sphericalangle ∢ iint ∬ iiint ∭ oint ∮ surd √ hbar ℏ ell ℓ
  ddots ⋱ colon : lbrack [ rbrack ]`);

/** The commands by which a unit may be written: "\meter\per\second". */
export const unitSigns = named(`meter m metre m second s minute min hour h gram g kilogram kg newton N joule J watt W
  volt V ampere A pascal Pa hertz Hz kelvin K mole mol liter L litre L coulomb C tesla T kilo k centi c milli m micro μ
  per / squared ² cubed ³ degreeCelsius ℃`);

const entities = new Map([
  ...signs,
  ...named(`amp & quot " apos ' deg ° divide ÷ plusmn ± minus − middot · asymp ≈ infin ∞ radic √ there4 ∴ isin ∈ sub ⊂
    sup2 ² sup3 ³ frac12 ½ rarr → larr ← uarr ↑ darr ↓ harr ↔ rArr ⇒ hArr ⇔ hellip … mdash — ndash – ldquo “ rdquo ”
    lsquo ‘ rsquo ’`),
  ['nbsp', '\u00A0'],
  ['ensp', '\u2002'],
  ['emsp', '\u2003'],
]);

/** The commands that are read by their own name. */
export const functionNames = /^(?:arc)?(?:sin|cos|tan|cot|sec|csc)$|^(?:log|ln|lg|lim|max|min|exp|det|gcd)$/;

/** What a command without arguments shows, by its name. Others, which only set the look, are unknown. */
export function commandText(name: string): string | undefined {
  if (functionNames.test(name)) return name;
  if (/^(?:[^A-Za-z]|q?quad)$/.test(name)) return ' ';
  return /^(?:left|right)$/.test(name) ? '' : (signs.get(name) ?? unitSigns.get(name));
}

/** What an HTML entity shows, by its name or number: "times", "#215", "#xD7". */
export function entityCharacter(name: string): string | undefined {
  if (!name.startsWith('#')) return entities.get(name);
  const code = Number(`0${name.slice(1)}`);
  return code >= 0x20 && code <= 0x10ffff ? String.fromCodePoint(code) : undefined;
}

/** A formula with the characters that stand in it as entities, or by their place in an old font: "\ding{172}" is ①. */
export const withCharacters = (tex: string): string =>
  tex.replace(/&(#?\w{1,8});|\\ding *\{(\d{2,3})\}/g, (source, entity?: string, place?: string) =>
    place === undefined ? (entityCharacter(entity!) ?? source) : dingbat(Number(place)),
  );

const dingbat = (place: number) => String.fromCodePoint(place + (place < 127 ? 0x26e0 : place < 182 ? 0x23b4 : 0x26c0));
