/**
 * Word processors write some signs as letters of a font that draws others in their place: "W" is Ω in one, "à" is → in
 * the next.
 */
export function readSymbols(text: string, font: string): string {
  const signs = fonts.get(font.toLowerCase());
  if (!signs) return text;
  return Array.from(text, (letter) => {
    const place = placeOf(letter);
    // Whatever isn't in the font was drawn by another one.
    return place < 0x21 ? letter : (signs.get(place) ?? unknownSign);
  }).join('');
}

export const isSymbolFont = (font: string) => fonts.has(font.toLowerCase());

/** Better than a letter that means something else. */
const unknownSign = '[符号]';

/** Where in the font a letter stands, or -1: by its number, in the area for private use, or as Windows writes it. */
function placeOf(letter: string): number {
  const code = letter.charCodeAt(0);
  if (code >= 0xf020 && code <= 0xf0ff) return code - 0xf000;
  if (code <= 0xff) return code;
  const place = windowsLetters.indexOf(letter);
  return place < 0 ? -1 : 0x80 + place;
}

const windowsLetters = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';

const from = (start: number, signs: string): [number, string][] =>
  Array.from(signs, (sign, index) => [start + index, sign]);

/** Pairs of a letter and its sign. */
const pairs = (text: string): [number, string][] =>
  text.split(' ').map((pair) => [pair.charCodeAt(0), pair.slice(1)] as const) as [number, string][];

const fonts: ReadonlyMap<string, ReadonlyMap<number, string>> = new Map([
  [
    'symbol',
    new Map([
      ...from(0x21, '!∀#∃%&∋()*+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾'),
      ...from(0x61, 'αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}~'),
      ...from(0xa0, '€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…|—↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑'),
      ...from(0xe6, '⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪'),
      ...from(0xf1, '〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭'),
    ]),
  ],
  [
    'wingdings',
    new Map([
      ...pairs('"✂ (☎ *✉ 6⌛ ?✍ A✌ C👍 D👎 E☜ F☞ G☝ H☟ J☺ K😐 L☹ R☼ T❄ l● m○ n■ o□ p□ q❑ r❒ t◆ u◆ v❖ w◆ x☒'),
      ...from(0x81, '①②③④⑤⑥⑦⑧⑨⑩'),
      ...from(0x8c, '❶❷❸❹❺❻❼❽❾❿'),
      ...from(0x9e, '·•'),
      ...pairs('¡○ ¢○ £○ ¤◉ §▪ ¨□ «★ Õ⌫ Ø➢ Ü➲'),
      ...from(0xdf, '←→↑↓↖↗↙↘←→↑↓↖↗↙↘⇦⇨⇧⇩⇔⇕'),
      ...from(0xfb, '✗✓☒☑'),
    ]),
  ],
  [
    'wingdings 2',
    new Map([...pairs('O✗ P✓ Q☒ R☑ S☒ T☒ ¢■ £□ ø※'), ...from(0x6a, '①②③④⑤⑥⑦⑧⑨⑩'), ...from(0x75, '❶❷❸❹❺❻❼❽❾❿')]),
  ],
  ['wingdings 3', new Map(pairs('f← g→ h↑ i↓ p▲ q▼ r△ s▽ t◀ u▶ v◁ w▷'))],
  ['webdings', new Map(pairs('a✔ c□ g■ n● r✗ Y♥'))],
]);
