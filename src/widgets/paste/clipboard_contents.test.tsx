/*
 * Pastes each sample of the table twice, first into a rich text editor and then into a plain
 * textarea, and compares what arrives with written-out expectations. From the editor's ops two
 * texts are read, one for the model and one without marks; from the textarea only its value. The
 * helpers at the top build the markup in which web pages and word processors wrap formulas, and
 * the rows put it into sentences. The paste handling of plain fields has to be started before the
 * first row runs, and within a row the order counts, since a paste goes to whatever was opened or
 * focused last.
 */
import type Quill from 'quill/core.js';
import { beforeAll, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { NoteFormat } from '@/models/note_model';
import { notePlainText, noteTextForModel } from '@/models/note_text';
import { openEditor } from '@/testing/open_editor';
import { type ClipboardContent, pasteContent } from '@/testing/paste';
import { followPastes } from './plain_fields';

/**
 * Only the model's reading is required. The other two fall back to it separately, and the field
 * never falls back to the note. In 'powers and indices by style' the note ends in v0 and no field
 * is given, so the textarea must hold the model's v₀. Whoever changes a model text therefore also
 * changes the expectations that the row leaves out.
 */
interface Expected {
  /** What the model reads of a rich note. */
  model: string;
  /** What a student finds in it, where that differs. */
  note?: string;
  /** What stands in a field without formats, where it differs from what the model reads. */
  field?: string;
}

/**
 * The bottom border of the upper cell is the fraction line, and inline-table keeps the table
 * within its sentence. Both arguments go in as HTML, so they may hold powers or another fraction:
 * x²+1 above a nested 路程 over 时间 must come out as \frac{x^{2}+1}{\frac{\text{路程}}{\text{时间}}}. A
 * border alone decides nothing: in a later row 95 stands above 98 in a bordered block table and
 * must stay two lines.
 */
const fraction = (above: string, below: string) =>
  `<table cellpadding="-1" cellspacing="-1" style="display:inline-table"><tbody><tr><td style="border-bottom:1px solid black">${above}</td></tr><tr><td>${below}</td></tr></tbody></table>`;
/**
 * The same formula stands here in three forms that disagree, so the result shows which one was
 * read: the MathML says just x, the drawing gives the text 21mv2, and the annotation holds the TeX
 * source \frac{1}{2}mv^2. Only the last matches the expected model text. The doubled backslash is
 * a single one in the string.
 */
const katex =
  '<span class="katex"><span class="katex-mathml"><math><semantics><mrow><mi>x</mi></mrow><annotation encoding="application/x-tex">\\frac{1}{2}mv^2</annotation></semantics></math></span><span class="katex-html" aria-hidden="true">21mv2</span></span>';
/**
 * The drawing lists the lower number first, so its bare text is 21 for one half. What is passed as
 * hidden lands in the MathML part as flat text without an annotation element, as if the tags had
 * been lost: '12\\frac{1}{2}' is the spoken 12 run together with its source, and \frac{1}{2} must
 * be won back from it. Without an argument the inner template is skipped, no source is left, and
 * the row expects [公式] instead of a guessed 21.
 */
const drawnHalf = (hidden = '') =>
  `<span class="katex">${hidden && `<span class="katex-mathml">${hidden}</span>`}<span class="katex-html"><span class="mfrac"><span class="vlist"><span>2</span><span class="frac-line" style="display:inline-block;width:100%;border-bottom:0.04em solid"></span><span>1</span></span></span></span></span>`;
/**
 * To an HTML parser the first half is one comment, so the formula in it never becomes elements and
 * can only be found in the comment's text. The second condition is written without dashes; its
 * markers vanish too, but the picture between them stays in the document. The rows expect the
 * formula and no trace of the picture. The parts must not contain the end of a comment, or the
 * rest would spill out as visible content.
 */
const wordFormula = (parts: string) =>
  `<!--[if gte msEquation 12]><m:oMath>${parts}</m:oMath><![endif]--><![if !msEquation]><span><![if !vml]><img width=62 src="file:///C:/2.png"><![endif]></span><![endif]>`;
const wordField = (code: string) =>
  `<!--[if supportFields]><span lang=EN-US><span style='mso-element:field-begin'></span> ${code}</span><![endif]--><!--[if supportFields]><span style='mso-element:field-end'></span><![endif]-->`;
/**
 * Wraps a body in what a word processor puts around its clipboard: the Office namespaces, a style
 * sheet inside a comment, and the marks of the fragment. None of that may show up in a result. The
 * line breaks in such a source are mere wrapping: 利用 and 光能 on two lines must join without a
 * space, while release and oxygen get one. The spreadsheet row writes its own frame, because its
 * namespace is a different one.
 */
const word = (body: string) =>
  `<html xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:w="urn:schemas-microsoft-com:office:word"><head><style><!--
 p.MsoNormal {margin:0cm; text-align:justify;}
--></style></head><body lang=ZH-CN><!--StartFragment-->${body}<!--EndFragment--></body></html>`;

/**
 * Each row is a name, the clipboard's content and the expected readings. Where both kinds of
 * content are given, the plain text usually lacks what the HTML shows, so a paste that took only
 * the text would fail: 7.9×103kg/m3 against 7.9×10³kg/m³. Many rows guard against reading too
 * much. A bordered 1 above 5 is a fraction, but 15 above 2025-06 is a date; a line above 2x after
 * √ belongs to the root, but one above 128 in a sum means nothing. When a rule is loosened for one
 * row, its counterpart is the one to watch.
 */
const contents: [string, ClipboardContent, Expected][] = [
  [
    'powers of a web page',
    { html: '<p>7.9×10<sup>3</sup>kg/m<sup>3</sup>，求2<sup>10</sup>的值</p>', text: '7.9×103kg/m3，求210的值' },
    { model: '7.9×10³kg/m³，求2¹⁰的值' },
  ],
  [
    'a formula of a web page',
    { html: `<p>动能${katex}。</p>`, text: '动能\n1\n2\nmv\n2\n21\nmv2\n。' },
    { model: '动能$\\frac{1}{2}mv^2$。', note: '动能1/2mv²。' },
  ],
  [
    'formulas of a web page that draws each sign by its style sheet',
    {
      html: `<p>求<mjx-container class="MathJax" jax="CHTML"><mjx-math class=" MJX-TEX"><mjx-mfrac><mjx-frac><mjx-num><mjx-nstrut></mjx-nstrut><mjx-mn class="mjx-n" size="s"><mjx-c class="mjx-c31"></mjx-c></mjx-mn></mjx-num><mjx-dbox><mjx-dtable><mjx-line></mjx-line><mjx-row><mjx-den><mjx-dstrut></mjx-dstrut><mjx-mn class="mjx-n" size="s"><mjx-c class="mjx-c32"></mjx-c></mjx-mn></mjx-den></mjx-row></mjx-dtable></mjx-dbox></mjx-frac></mjx-mfrac><mjx-mi class="mjx-i"><mjx-c class="mjx-c1D45A TEX-I"></mjx-c></mjx-mi><mjx-msup><mjx-mi class="mjx-i"><mjx-c class="mjx-c1D463 TEX-I"></mjx-c></mjx-mi><mjx-script style="vertical-align: 0.363em;"><mjx-mn class="mjx-n" size="s"><mjx-c class="mjx-c32"></mjx-c></mjx-mn></mjx-script></mjx-msup></mjx-math></mjx-container>与<mjx-container class="MathJax" jax="CHTML"><mjx-math class=" MJX-TEX"><mjx-mroot><mjx-root style="vertical-align: 0.451em; width: 0;"><mjx-mn class="mjx-n" size="ss" style="padding-left: 0.524em;"><mjx-c class="mjx-c33"></mjx-c></mjx-mn></mjx-root><mjx-sqrt><mjx-surd><mjx-mo class="mjx-n"><mjx-c class="mjx-c221A"></mjx-c></mjx-mo></mjx-surd><mjx-box style="padding-top: 0.163em;"><mjx-mn class="mjx-n"><mjx-c class="mjx-c38"></mjx-c></mjx-mn></mjx-box></mjx-sqrt></mjx-mroot></mjx-math></mjx-container>的值，<mjx-container class="MathJax" jax="CHTML"><mjx-math class=" MJX-TEX"><mjx-mtext class="mjx-n"><mjx-utext style="font-family: MJXZERO, serif;" variant="normal">速</mjx-utext><mjx-utext style="font-family: MJXZERO, serif;" variant="normal">度</mjx-utext></mjx-mtext><mjx-mo class="mjx-n" space="4"><mjx-c class="mjx-c3D"></mjx-c></mjx-mo><mjx-mrow space="4"><mjx-mo class="mjx-s3"><mjx-c class="mjx-c7B TEX-S3"></mjx-c></mjx-mo><mjx-mtable style="min-width: 0.966em;"><mjx-table><mjx-itable><mjx-mtr><mjx-mtd style="text-align: left; padding-bottom: 0.1em;"><mjx-msub><mjx-mi class="mjx-i"><mjx-c class="mjx-c1D44E TEX-I"></mjx-c></mjx-mi><mjx-script style="vertical-align: -0.15em;"><mjx-mn class="mjx-n" size="s"><mjx-c class="mjx-c31"></mjx-c></mjx-mn></mjx-script></mjx-msub><mjx-tstrut></mjx-tstrut></mjx-mtd></mjx-mtr><mjx-mtr><mjx-mtd style="text-align: left; padding-top: 0.1em;"><mjx-mn class="mjx-n"><mjx-c class="mjx-c30"></mjx-c></mjx-mn><mjx-tstrut></mjx-tstrut></mjx-mtd></mjx-mtr></mjx-itable></mjx-table></mjx-mtable><mjx-mo class="mjx-n" style="vertical-align: 0.25em;"></mjx-mo></mjx-mrow></mjx-math></mjx-container></p>`,
      text: '求 与 的值，速度',
    },
    {
      model:
        '求$\\frac{1}{2}mv^{2}$与$\\sqrt[3]{8}$的值，$\\text{速度}=\\left\\{\\begin{array}{l}a_{1}\\\\0\\end{array}\\right.$',
      note: '求1/2mv²与³√8的值，速度={a1 0',
    },
  ],
  [
    'a formula that a web page has as a picture of named parts',
    {
      html: `<p>求<mjx-container class="MathJax" jax="SVG"><svg style="vertical-align: -1.287ex;" xmlns="http://www.w3.org/2000/svg" width="4.589ex" height="4.208ex" role="img" focusable="false" viewBox="0 -1291.1 2028.6 1860" xmlns:xlink="http://www.w3.org/1999/xlink"><g stroke="currentColor" fill="currentColor" stroke-width="0" transform="scale(1,-1)"><g data-mml-node="math"><g data-mml-node="msqrt"><g transform="translate(1020,0)"><g data-mml-node="msubsup"><g data-mml-node="mi"><use data-c="1D465" xlink:href="#MJX-TEX-I-1D465"></use></g><g data-mml-node="mn" transform="translate(605,353.6) scale(0.707)"><use data-c="32" xlink:href="#MJX-TEX-N-32"></use></g><g data-mml-node="mn" transform="translate(605,-297.3) scale(0.707)"><use data-c="31" xlink:href="#MJX-TEX-N-31"></use></g></g></g><g data-mml-node="mo" transform="translate(0,81.1)"><use data-c="221A" xlink:href="#MJX-TEX-LO-221A"></use></g><rect width="1008.6" height="60" x="1020" y="1171.1"></rect></g></g></g></svg></mjx-container>和<mjx-container><svg><g data-mml-node="math"><g data-mml-node="munderover"><g data-mml-node="mo"><use data-c="2211"></use></g><g data-mml-node="mn" transform="translate(977,477.1) scale(0.707)"><use data-c="39"></use></g><g data-mml-node="mn" transform="translate(977,-285.4) scale(0.707)"><use data-c="31"></use></g></g><g data-mml-node="msup"><g data-mml-node="mi"><use data-c="1D453"></use></g><g data-mml-node="mo"><g data-c="2033"><use data-c="2032"></use><use data-c="2032"></use></g></g></g></g></svg></mjx-container>的值</p>`,
      text: '求 和 的值',
    },
    { model: '求$\\sqrt{x_{1}^{2}}$和$∑_{1}^{9}f^{″}$的值', note: '求√x1²和∑₁⁹f″的值' },
  ],
  [
    'formulas of web pages that keep their sources elsewhere, or have none',
    {
      html: `<p><i data-custom-copy-text="\\(\\frac12\\)">${drawnHalf()}</i>，<i data-math-source="2^{10}"><span class="katex">2<span class="vlist">10</span></span></i>，${drawnHalf('\\frac{1}{2}')}，${drawnHalf('12\\frac{1}{2}')}，${drawnHalf('−12\\frac{-1}{2}')}，<span class="katex"><span class="katex-mathml">x≠2x≠2</span><span class="katex-html">x<span class="rlap">\uE020</span>=2</span></span>，${drawnHalf()}</p>`,
      text: '21\n210\n21\n21\n21\nx=2\n21',
    },
    {
      model: '$\\frac12$，$2^{10}$，$\\frac{1}{2}$，$\\frac{1}{2}$，$\\frac{-1}{2}$，$x\\not =2$，[公式]',
      note: '1/2，2¹⁰，1/2，1/2，(-1)/2，x≠2，[公式]',
    },
  ],
  [
    'formulas that are mere drawings, or pieces in places of their own',
    {
      html: '<p>求<mjx-container><svg></svg></mjx-container>与<span class="MathJax_CHTML"><span>1</span><span>2</span></span>的值，<span class="MathJax"><span class="mrow"><span class="mi">x</span><span class="mo">=</span><span class="mn">3</span></span></span></p>',
      text: '求 与12的值，x=3',
    },
    { model: '求[公式]与[公式]的值，$x=3$', note: '求[公式]与[公式]的值，x=3' },
  ],
  [
    'powers and indices by style',
    {
      html: '<span>光速3×10</span><span style="font-size:0.6em;vertical-align:super">8</span><span>，log</span><span style="vertical-align: sub;">2</span><span>8=3，v</span><span style="vertical-align:sub">0</span>',
      text: '光速3×108，log28=3，v0',
    },
    { model: '光速3×10⁸，log₂8=3，v₀', note: '光速3×10⁸，log₂8=3，v0' },
  ],
  [
    'an index of letters',
    { html: '<p>E<sub>k</sub>，a<sub>n+1</sub>，2<sup>m-n</sup></p>', text: 'Ek，an+1，2m-n' },
    { model: 'E_{k}，a_{n+1}，2^{m-n}', note: 'Ek，an+1，2^(m-n)' },
  ],
  [
    'struck-out words',
    {
      html: '<p>月球<del>自己发光</del>反射太阳光，<span style="text-decoration: line-through rgb(0, 0, 0)">热的</span>冷的</p>',
      text: '月球自己发光反射太阳光，热的冷的',
    },
    { model: '月球~~自己发光~~反射太阳光，~~热的~~冷的', note: '月球自己发光反射太阳光，热的冷的' },
  ],
  [
    'signs of the fonts of a word processor',
    {
      html: word(`<p class=MsoNormal>电阻10<span style='font-family:Symbol;mso-ascii-font-family:"Times New Roman";
mso-char-type:symbol;mso-symbol-font-family:Symbol'><span style='mso-char-type:symbol;mso-symbol-font-family:Symbol'>W</span></span>，<span
style='font-family:Symbol'>D</span>t，A<span style='font-family:Wingdings;mso-char-type:symbol;mso-symbol-font-family:
Wingdings'>à</span>B</p>`),
      text: '电阻10W，Dt，AàB',
    },
    { model: '电阻10Ω，Δt，A→B' },
  ],
  [
    'formulas of a word processor, which shows others a picture',
    {
      html: word(`<p class=MsoNormal>动能${wordFormula(`<m:sSub><m:sSubPr><span><m:ctrlPr></m:ctrlPr></span></m:sSubPr><m:e><i
style='mso-bidi-font-style:normal'><span lang=EN-US><m:r>E</m:r></span></i></m:e><m:sub><m:r>k</m:r></m:sub></m:sSub><m:r>=</m:r><m:f><m:num><m:r>1</m:r></m:num><m:den><m:r>2</m:r></m:den></m:f><m:r>𝑚</m:r><m:sSup><m:e><m:r>v</m:r></m:e><m:sup><m:r>2</m:r></m:sup></m:sSup>`)}，解${wordFormula(`<m:d><m:dPr><m:begChr m:val="{"/><m:endChr m:val=""/></m:dPr><m:e><m:eqArr><m:e><m:r>x&amp;=1</m:r></m:e><m:e><m:r>y&amp;=2</m:r></m:e></m:eqArr></m:e></m:d>`)}，
和${wordFormula(`<m:nary><m:naryPr><m:chr m:val="∑"/></m:naryPr><m:sub><m:r>i=1</m:r></m:sub><m:sup></m:sup><m:e><m:rad><m:radPr><m:degHide m:val="on"/></m:radPr><m:deg></m:deg><m:e><m:r>i</m:r></m:e></m:rad></m:e></m:nary>`)}。</p>`),
      text: '动能𝐸𝑘=12𝑚𝑣2，解𝑥=1𝑦=2，和𝑖=1𝑖。',
    },
    {
      model:
        '动能$E_{k}=\\frac{1}{2}mv^{2}$，解$\\left\\{\\begin{array}{c}x=1\\\\y=2\\end{array}\\right.$，和$∑_{i=1}\\sqrt{i}$。',
      note: '动能Ek=1/2mv²，解{x=1 y=2，和∑i=1√i。',
    },
  ],
  [
    'fields with powers, arrows, columns and one bracket',
    {
      html: word(
        `<p class=MsoNormal>${wordField('eq \\f(b<sup>2</sup>,2) \\* MERGEFORMAT')}，${wordField('eq \\o(\\s\\up7(→),a)')}，SO${wordField('eq \\o\\al(2－,4)')}，${wordField('eq \\b\\lc\\{\\rc\\ (\\a\\co2(1,2,3,4))')}${wordField('eq \\* jc2 \\o\\ad(\\s\\up 9(hàn),汉)')}，${wordField('eq \\o\\ac(○,2)')}</p>`,
      ),
      text: '，，SO，，',
    },
    {
      model:
        '$\\frac{b^{2}}{2}$，$\\overrightarrow{a}$，SO$^{2-}_{4}$，$\\left\\{\\begin{array}{ll}1&2\\\\3&4\\end{array}\\right.$，②',
      note: 'b²/2，a\u20D7，SO²⁻₄，{1 2 3 4，②',
    },
  ],
  [
    'formulas of a word processor as fields, of which others see nothing',
    {
      html: word(
        `<p class=MsoNormal>求${wordField('eq \\f(路程,\\r(3,x\\s\\up6(2)))')}，${wordField('eq \\b\\lc\\{(\\a\\vs4\\al\\co1(x>0，,y<1))')}，见第${wordField('PAGEREF a')}3页</p>`,
      ),
      text: '求，，见第3页',
    },
    {
      model:
        '求$\\frac{\\text{路程}}{\\sqrt[3]{x^{2}}}$，$\\left\\{\\begin{array}{l}x>0，\\\\y<1\\end{array}\\right.$，见第3页',
      note: '求路程/³√x²，{x>0， y<1，见第3页',
    },
  ],
  [
    'a sentence that a word processor has wrapped',
    {
      html: word('<p class=MsoNormal>光合作用是绿色植物利用\n光能的过程，release\noxygen</p>'),
      text: '光合作用是绿色植物利用光能的过程，release oxygen',
    },
    { model: '光合作用是绿色植物利用光能的过程，release oxygen' },
  ],
  [
    'fractions drawn as tables',
    {
      html: `<div>解得x=${fraction('1', '5')}，y=${fraction('x<sup>2</sup>+1', fraction('路程', '时间'))}。</div>`,
      text: '解得x=\n1\n5\n，y=…',
    },
    {
      model: '解得x=$\\frac{1}{5}$，y=$\\frac{x^{2}+1}{\\frac{\\text{路程}}{\\text{时间}}}$。',
      note: '解得x=1/5，y=(x²+1)/(路程/时间)。',
    },
  ],
  [
    'numbers below each other, and a fraction as an answer to choose',
    {
      html: '<table><tr><td style="border-bottom:1px solid">95</td></tr><tr><td>98</td></tr></table><ul style="list-style:none"><li><table><tr><td style="border-bottom:1px solid">1</td></tr><tr><td>2</td></tr></table></li></ul>',
      text: '95\n98\n1\n2',
    },
    { model: '95\n98\n$\\frac{1}{2}$', note: '95\n98\n1/2' },
  ],
  [
    'words that an exercise asks for, between others that its page hides',
    {
      html: word(
        "<p class=MsoNormal>给<span style='text-emphasize:dot'>尤</span>其注音<span style='font-size:0px'>版权</span>，译<u>学而时习之</u><span style='border-bottom:1px solid'>不亦</span>乐</p>",
      ),
      text: '给尤其注音版权，译学而时习之不亦乐',
    },
    { model: '给<u>尤</u>其注音，译<u>学而时习之不亦</u>乐', note: '给尤其注音，译学而时习之不亦乐' },
  ],
  [
    'a charge above an index, and a power within a power',
    {
      html: '<p>SO<span style="display: inline-block; font-size: 12.8px; vertical-align: -4.48px;"><span style="display: block;">2−</span><span style="display: block;">4</span></span>，<span style="display:inline-block;vertical-align:-0.4em">235<br>92</span>U，10<span style="font-size:60%;position:relative;top:-0.5em">−3</span>，e<sup>x<sup>2</sup></sup></p>',
      text: 'SO\n2−\n4\n，235\n92U，10−3，ex2',
    },
    { model: 'SO₄²⁻，²³⁵₉₂U，10⁻³，e$^{x^{2}}$', note: 'SO₄²⁻，²³⁵92U，10⁻³，e^x²' },
  ],
  [
    'a power by its place alone, and a fraction below a root',
    {
      html: '<p>5<span style="position:relative;bottom:0.4em;font-size:70%">2</span>，√<span style="border-top:1px solid"><span style="display:inline-flex;flex-direction:column"><b style="border-bottom:1px solid">1</b><b>2</b></span></span></p>',
      text: '52，√\n1\n2',
    },
    { model: '5²，$\\sqrt{\\frac{1}{2}}$', note: '5²，√(1/2)' },
  ],
  [
    'the numbers of several footnotes',
    { html: '<p>人口2189万<sup>[2]</sup><sup>[注 1]</sup>。</p>', text: '人口2189万[2][注 1]。' },
    { model: '人口2189万[2][注 1]。' },
  ],
  [
    'conditions of a reaction, drawn as a table',
    {
      html: '<p>2H<sub>2</sub>O<table style="display:inline-table"><tr><td style="border-bottom:1px solid">通电</td></tr><tr><td style="border-top:1px solid">&nbsp;</td></tr></table>2H<sub>2</sub>↑</p>',
      text: '2H2O\n通电\n2H2↑',
    },
    { model: '2H₂O$\\xlongequal[]{\\text{通电}}$2H₂↑', note: '2H2O=通电=2H2↑' },
  ],
  [
    'the same, drawn as a box',
    {
      html: '<p>2KClO<sub>3</sub><span style="display:inline-flex;flex-direction:column"><b style="border-bottom:1px solid">加热</b><b style="border-top:1px solid">&nbsp;</b></span>2KCl</p>',
      text: '2KClO3\n加热\n \n2KCl',
    },
    { model: '2KClO₃$\\xlongequal[]{\\text{加热}}$2KCl', note: '2KClO3=加热=2KCl' },
  ],
  [
    'bars in a table',
    {
      html: '<table><tr><td>|x|</td><td>x<sup>2</sup></td></tr><tr><td>3</td><td>9</td></tr></table>',
      text: '|x|\tx2\n3\t9',
    },
    { model: '| |x| | x² |\n| 3 | 9 |', field: '| \\|x\\| | x² |\n|---|---|\n| 3 | 9 |' },
  ],
  [
    'lines above signs',
    {
      html: '<p>√<span style="border-top:1px solid">2x</span>，集合<span style="text-decoration:overline">A</span>，<span style="border:1px solid">框</span><span style="border-top:1px solid">注</span>，1.3<span style="border-top:1px solid">4</span>，合计<span style="border-top:1px solid">128</span>元</p>',
      text: '√2x，集合A，框注，1.34，合计128元',
    },
    {
      model: '$\\sqrt{2x}$，集合$\\overline{A}$，框注，1.3$\\overline{4}$，合计128元',
      note: '√2x，集合A\u0305，框注，1.34\u0305，合计128元',
    },
  ],
  [
    'formulas and signs as pictures',
    {
      html: '<p>在<img src="/t.png" alt="△">ABC中，<img data-latex="\\sqrt{2}" src="/f.png">，<img src="/g.png" alt="$x^2$">，<img src="https://example.com/equation?tex=a%5E2"></p>',
      text: '在ABC中，，，',
    },
    { model: '在△ABC中，$\\sqrt{2}$，$x^2$，$a^2$', note: '在△ABC中，√2，x²，a²' },
  ],
  [
    'gaps to fill in',
    {
      html: '<p>水的沸点是<input type="text">℃，冰点是<span style="display:inline-block;width:60px;border-bottom:1px solid #000"></span>℃，汞是<u>&nbsp;&nbsp;&nbsp;&nbsp;</u>态，铁是<input value="固">态</p>',
      text: '水的沸点是℃，冰点是℃，汞是    态，铁是态',
    },
    {
      model: '水的沸点是____℃，冰点是____℃，汞是____态，铁是固态',
      note: '水的沸点是____℃，冰点是____℃，汞是    态，铁是固态',
    },
  ],
  [
    'options in a row',
    {
      html: '<div style="display: flex;"><span>A.3</span><span>B.4</span><span>C.5</span></div><div><span style="display:inline-block;width:25%">D.6</span><span style="display:inline-block;width:25%">E.7</span></div><div style="display:flex"><i>1/2</i><i>-</i><i>30</i></div>',
      text: 'A.3\nB.4\nC.5\nD.6E.7\n1/2\n-\n30',
    },
    { model: 'A.3 B.4 C.5\nD.6 E.7\n1/2 - 30' },
  ],
  [
    'nothing but the options of a row',
    { html: '<b>1</b><span>10<sup>2</sup></span><span>3</span>', text: '1\n102\n3' },
    { model: '1 10² 3' },
  ],
  [
    'boxes of single digits, which may be one number',
    {
      html: '<div><b style="display:inline-block;width:20px">1</b><b style="display:inline-block;width:20px">5</b>天</div>',
      text: '15天',
    },
    { model: '1 5天', field: '15天' },
  ],
  [
    'ordinary numbers that a page moves a little, or aligns within their line',
    {
      html: '<p>第<span style="font-size:14px;position:relative;bottom:1px">12</span>题，得<span style="font-size:16px;vertical-align:top">95</span><span style="font-size:12px;vertical-align:sub">/100</span>分，赞<span style="font-size:12px;vertical-align:bottom">36</span>，5m<span style="font-size:14px;vertical-align:text-top">2</span></p>',
      text: '第12题，得95/100分，赞36，5m2',
    },
    { model: '第12题，得95/100分，赞36，5m²' },
  ],
  [
    'dates and times above each other, which are no fractions',
    {
      html: '<p><span style="display:inline-block"><b style="display:block;font-weight:400;border-bottom:1px solid">15</b><span style="display:block">2025-06</span></span><a>放假</a></p><p><span style="display:inline-block"><b style="display:block;font-weight:400;border-bottom:1px solid">15</b><span style="display:block">2025.06</span></span>考试</p><p><span style="display:inline-block"><b style="display:block;font-weight:400;border-bottom:1px solid">8:00</b><span style="display:block">8:45</span></span>语文</p>',
      text: '15\n2025-06\n放假\n\n15\n2025.06\n考试\n\n8:00\n8:45\n语文',
    },
    {
      model: '15\n2025-06\n放假\n15\n2025.06\n考试\n8:00\n8:45\n语文',
      field: '15\n2025-06\n放假\n\n15\n2025.06\n考试\n\n8:00\n8:45\n语文',
    },
  ],
  [
    'a sentence with a word in a box, which browsers put into lines of their own',
    {
      html: '<span style="display: inline !important;">答案是</span><span style="display: inline-flex;"><b>正确</b></span><span style="display: inline !important;">吗？</span>',
      text: '答案是\n正确\n吗？',
    },
    { model: '答案是 正确 吗？', field: '答案是\n正确\n吗？' },
  ],
  [
    'a power that a notebook writes by its style sheet',
    {
      html: '<html><head><style>span.s1 {font: 9px Helvetica; vertical-align: 3px}</style></head><body><p>10<span class="s1">3</span>米，30<sup>o</sup>C</p></body></html>',
      text: '103米，30oC',
    },
    { model: '10³米，30°C' },
  ],
  [
    'lines that are no paragraphs',
    {
      html: '<div><span style="display: block;">床前明月光</span><span style="display: block;">疑是地上霜</span></div><div style="display:flex; flex-direction: column"><b>举头</b><b>低头</b></div>',
      text: '床前明月光\n疑是地上霜\n举头\n低头',
    },
    { model: '床前明月光\n疑是地上霜\n举头\n低头' },
  ],
  [
    'readings above words',
    {
      html: '<p><ruby>床<rp>(</rp><rt>chuáng</rt><rp>)</rp></ruby><ruby>前<rt>qián</rt></ruby>明月光</p>',
      text: '床chuáng前qián明月光',
    },
    { model: '床(chuáng)前(qián)明月光' },
  ],
  [
    'readings and fractions in boxes of their own',
    {
      html: '<p><span style="display: inline-block; margin: 0px 4px;"><span style="display: block;">chuáng</span><span style="display: block;">床</span></span><span style="display: inline-block; margin: 0px 4px;"><span style="display: block;">qián</span><span style="display: block;">前</span></span>，x=<span style="display: inline-flex; flex-direction: column;"><b style="font-weight: 400; border-bottom: 1px solid;">1</b><i>5</i></span></p>',
      text: 'chuáng\n床\nqián\n前\n，x=\n1\n5',
    },
    { model: '床(chuáng)前(qián)，x=$\\frac{1}{5}$', note: '床(chuáng)前(qián)，x=1/5' },
  ],
  [
    'a numbered list of an online document',
    {
      html: '<ol start="1"><li data-list="number">质量</li></ol><ol start="2"><li data-list="number">密度</li></ol><ul><li data-list="bullet">体积</li></ul>',
      text: '质量\n密度\n体积',
    },
    { model: '1. 质量\n2. 密度\n- 体积\n', note: '质量\n密度\n体积\n', field: '1. 质量\n2. 密度\n- 体积' },
  ],
  [
    'items of all kinds in one list of an editor',
    {
      html: '<ol style="list-style-type:none"><li data-list="ordered">甲</li><li data-list="ordered" class="ql-indent-1">乙</li><li data-list="bullet">丙</li><li data-list="ordered">丁</li><li data-list="checked">戊</li></ol>',
      text: '甲\n乙\n丙\n丁\n戊',
    },
    {
      model: '1. 甲\na. 乙\n- 丙\n2. 丁\n- [x] 戊\n',
      note: '甲\na. 乙\n丙\n丁\n戊\n',
      field: '1. 甲\na. 乙\n- 丙\n2. 丁\n- [x] 戊',
    },
  ],
  [
    'cells over several columns',
    {
      html: '<table><tr><td colspan="100">成绩单</td></tr><tr><td>姓名</td><td colspan="2">成绩</td></tr><tr><td>甲</td><td>90<sup>+</sup></td><td>80</td></tr></table>',
      text: '成绩单\n姓名\t成绩\n甲\t90+\t80',
    },
    {
      model: '成绩单\n| 姓名 | 成绩 | |\n| 甲 | 90⁺ | 80 |',
      field: '成绩单\n| 姓名 | 成绩 | |\n|---|---|---|\n| 甲 | 90⁺ | 80 |',
    },
  ],
  [
    'the numbers of a spreadsheet, which stand at the bottom of their cells',
    {
      html: '<html><head><style>td {font-size:11.0pt; vertical-align:bottom;}</style></head><body><table><tr><td>数学</td><td>85</td></tr></table></body></html>',
      text: '数学\t85',
    },
    { model: '| 数学 | 85 |', field: '数学\t85' },
  ],
  [
    'empty cells of a spreadsheet, which its plain text has as well',
    {
      html: '<table><tr><td></td><td>语文</td></tr><tr><td>张三</td><td><span style="font-size:10pt;vertical-align:bottom">95</span></td></tr></table>',
      text: '\t语文\n张三\t95',
    },
    { model: '| | 语文 |\n| 张三 | 95 |', field: '\t语文\n张三\t95' },
  ],
  [
    'a spreadsheet with a text that overflows its cell, a hidden row and a struck-out number',
    {
      html: `<html xmlns:x="urn:schemas-microsoft-com:office:excel"><head><style><!--
.xl65 {text-decoration:line-through;}
--></style></head><body><table><!--StartFragment--><tr><td colspan=3 style='mso-ignore:colspan'>这是一段很长的说明</td></tr>
<tr height=0 style='display:none'><td>隐藏</td><td>1</td><td>2</td></tr><tr><td>甲</td><td class=xl65>3</td><td>4</td></tr><!--EndFragment--></table></body></html>`,
      text: '这是一段很长的说明\t\t\n甲\t3\t4',
    },
    { model: '这是一段很长的说明\n| 甲 | ~~3~~ | 4 |', note: '这是一段很长的说明\n| 甲 | 3 | 4 |' },
  ],
  [
    'a mail laid out in tables',
    {
      html: '<table><tr><td rowspan="3" colspan="2"><table width="600"><tr><td></td><td><table><tr><td colspan="3"><p>明天交作业</p></td></tr></table></td></tr></table></td></tr></table>',
      text: '明天交作业',
    },
    { model: '明天交作业' },
  ],
  [
    'tasks of an online document',
    {
      html: '<ul><li role="checkbox" aria-checked="true"><img src="data:," alt="checked"><p style="display:inline-block">背单词</p></li><li role="checkbox" aria-checked="false"><img src="data:," alt="unchecked"><p style="display:inline-block">写作文</p></li></ul>',
      text: '背单词\n写作文',
    },
    { model: '- [x] 背单词\n- [ ] 写作文\n', note: '背单词\n写作文\n', field: '- [x] 背单词\n- [ ] 写作文' },
  ],
  [
    'answers to choose, which are no tasks',
    {
      html: '<ul><li role="radio" aria-checked="false">A. 3</li><li role="radio" aria-checked="true">B. 4</li></ul>',
      text: 'A. 3\nB. 4',
    },
    { model: '- A. 3\n- B. 4\n', note: 'A. 3\nB. 4\n', field: 'A. 3\nB. 4' },
  ],
  [
    'a timetable, of whose empty corner browsers write nothing',
    {
      html: '<table><tr><td></td><td>周一</td><td>周二</td></tr><tr><td>1</td><td>语文</td><td>数学</td></tr></table>',
      text: '周一\t周二\n1\t语文\t数学',
    },
    {
      model: '| | 周一 | 周二 |\n| 1 | 语文 | 数学 |',
      field: '| | 周一 | 周二 |\n|---|---|---|\n| 1 | 语文 | 数学 |',
    },
  ],
  [
    'a number and its correction',
    { html: '<p>答案<del>3</del>4</p>', text: '答案34' },
    { model: '答案~~3~~4', note: '答案3 4' },
  ],
  [
    'tasks, a rule and hidden words',
    {
      html: '<ul class="contains-task-list"><li class="task-list-item"><input type="checkbox" checked disabled> 背单词</li><li><input type="checkbox"> 写作文</li></ul><hr><p>完<span hidden>隐</span><span style="display:none">藏</span></p>',
      text: '背单词\n写作文\n完',
    },
    { model: '- [x] 背单词\n- [ ] 写作文\n\n---\n\n完', note: '背单词\n写作文\n \n完' },
  ],
  [
    'program text with its bar',
    {
      html: '<p>例：</p><pre><div><span>python</span><div><button>复制代码</button></div></div><div><code class="language-python"><span>def</span> f(x):\n    return x\n</code></div></pre><div><div><span>c++</span><span>复制</span></div><pre><code>int a;</code></pre></div>',
      text: '例：\npython复制代码\ndef f(x):\n    return x\nc++复制\nint a;',
    },
    {
      model: '例：\n```\ndef f(x):\n    return x\nint a;\n```\n',
      note: '例：\ndef f(x):\n    return x\nint a;\n',
      field: '例：\n```\ndef f(x):\n    return x\nint a;\n```',
    },
  ],
  [
    'text of a printed page',
    { text: '⽤⼒推⻔，the ﬁrst pho\u00ADto，10³' },
    { model: '用力推门，the first photo，10³' },
  ],
  [
    'formulas in plain text',
    { text: '动能$E_k=\\frac{1}{2}mv^2$，苹果$5一斤' },
    { model: '动能$E_k=\\frac{1}{2}mv^2$，苹果$5一斤', note: '动能Ek=1/2mv²，苹果$5一斤' },
  ],
  [
    'references of a spreadsheet beside formulas',
    { text: '=RANK(B2,$B$2:$B$10)和$A2*B$1，$B2:$D2，$x_1$，=A1*$B2，$y^2$，$R1+R2$' },
    {
      model: '=RANK(B2,$B$2:$B$10)和$A2*B$1，$B2:$D2，$x_1$，=A1*$B2，$y^2$，$R1+R2$',
      note: '=RANK(B2,$B$2:$B$10)和$A2*B$1，$B2:$D2，x1，=A1*$B2，y²，R1+R2',
    },
  ],
  ['prices', { text: '苹果$5一斤，梨$6一斤' }, { model: '苹果$5一斤，梨$6一斤' }],
  ['lines of Windows', { text: '甲\r\n乙\r\n丙' }, { model: '甲\n乙\n丙' }],
];

// Called once and without an element, although the textareas are rendered later, one in each test.
// Only the second half of a test depends on it. The arrow has no braces, so the result of
// followPastes is handed to Vitest, which runs a function returned from beforeAll as the cleanup
// after the tests; with braces it would be dropped.
beforeAll(() => followPastes());

/**
 * Assigned anew at the start of each test, before anything is pasted, so the ops read afterwards
 * belong to the current row. The import above is a type only and loads nothing at run time.
 */
let quill: Quill;

// Vitest spreads the row over the parameters and puts its first entry into the title, which is why
// the name itself goes unused here. The defaults are filled in from left to right, so model has to
// be taken out before note and field can refer to it. They apply only to what is undefined. The
// row 'prices' gives just the model, and the same 苹果$5一斤，梨$6一斤 is then expected three times,
// dollar signs untouched.
test.each(contents)('%s', async (_name, content, { model, note = model, field = model }) => {
  // The editor has to be ready before the paste, since pasteContent is told only what to paste and
  // not where.
  quill = await openEditor('');
  // Hands over the row's content as it stands, with HTML, plain text or both. The editor's
  // contents may be read only once this has been awaited, for the lines below compare at once and
  // do not try again.
  await pasteContent(content);
  // Puts the ops into the shape that both readers take: the JSON of the bare array, without the
  // Delta object around it, and the format that marks it as rich text. Both readings thus start
  // from the very same ops, and where they differ, the difference comes from the readers and not
  // from the paste.
  const stored = { content: JSON.stringify(quill.getContents().ops), format: NoteFormat.richText };
  // A Quill document ends with a line break that nobody pasted, so one is taken off. Without the m
  // flag the pattern matches only at the very end and removes no more than one. Expectations that
  // still end in a break, such as '- A. 3\n- B. 4\n' for a list, therefore stand for a text that
  // ended in two.
  expect(noteTextForModel(stored).replace(/\n$/, '')).toBe(model);
  // The same note without its marks must still read correctly. The struck-out 3 before its
  // correction 4 gives '3 4', as 34 would be another number. The power 2^{m-n} becomes 2^(m-n),
  // and x²+1 above a nested fraction gets brackets on both sides of the stroke, while a plain 1/5
  // needs none.
  expect(notePlainText(stored).replace(/\n$/, '')).toBe(note);

  // The textarea has no value from React, so it is uncontrolled and keeps whatever is written into
  // it. It is rendered only after the editor has been read, so its paste cannot disturb the two
  // readings above. The label serves merely to find it again.
  const screen = await render(<textarea aria-label="问题" />);
  // The locator has to match a single element, so fields with this label must not pile up from row
  // to row. The cast is needed because an element in general has no value property, which the last
  // line reads.
  const input = screen.getByLabelText('问题').element() as HTMLTextAreaElement;
  // Takes the focus away from the editor. The paste below names no target, so without this line
  // nothing would direct it to the textarea.
  input.focus();
  // The same content again, now for a place that can hold only characters. What the editor keeps
  // as formats has to be written out here: a power as 10⁸, a fraction as its TeX source between
  // dollar signs, a finished task as '- [x] 背单词'.
  await pasteContent(content);
  // The value may arrive after the paste has been awaited, so the comparison is repeated until it
  // holds or the time runs out. Nothing is trimmed here, hence lists are expected without a final
  // break. The field does not always follow the model's reading: digits in boxes stay 15天 where
  // the model reads '1 5天', and a simple spreadsheet keeps its tabs, whereas a table with a power
  // gets bars and a row of dashes. Windows line ends read as \n in any case, since a textarea
  // normalizes them in its value.
  await vi.waitFor(() => expect(input.value).toBe(field));
});
