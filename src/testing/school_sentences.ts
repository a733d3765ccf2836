/**
 * Sentences as they stand in papers, notes and answers, and what a student must see of them: formulas by their source in
 * double brackets, the look of words as tags. The third column is what a document shows where it differs.
 */
export const schoolSentences: Readonly<
  Record<string, readonly [markdown: string, seen: string, seenInDocument?: string][]>
> = {
  数学: [
    ['若x+y=____，则xy=____。', '若x+y=____，则xy=____。'],
    ['已知a_1=2，a_2=3，求a_n。', '已知a_1=2，a_2=3，求a_n。'],
    ['2*3 与 4*5 的和是(a+b)*(c+d)。', '2*3 与 4*5 的和是(a+b)*(c+d)。'],
    ['底面积S=长*宽，体积V=长*宽*高。', '底面积S=长*宽，体积V=长*宽*高。'],
    ['2**10=1024，3**2=9', '2**10=1024，3**2=9'],
    ['(1)**解：**由 $x^2=4$ 得 $x=\\pm 2$。', '(1)<b>解：</b>由 ⟦x^2=4⟧ 得 ⟦x=\\pm 2⟧。'],
    [
      '在 \\(\\Rt\\triangle ABC\\) 中，\\(\\overparen{AB}\\) 所对的角',
      '在 ⟦\\Rt\\triangle ABC⟧ 中，⟦\\overparen{AB}⟧ 所对的角',
    ],
    ['集合$A=\\{1,2\\}$，$B=\\{x\\mid x>1\\}$', '集合⟦A=\\{1,2\\}⟧，⟦B=\\{x\\mid x>1\\}⟧'],
    ['$a$$b$ 同号，函数f`(x)=2x，g`(x)=3', '⟦a⟧⟦b⟧ 同号，函数f`(x)=2x，g`(x)=3'],
    ['解得\\[x=\\frac{1}{2}\\]故选A', '解得\n⟦x=\\frac{1}{2}⟧\n故选A'],
    ['设 $x_1=\\_\\_\\_\\_$，$y=______$', '设 ⟦x_1=\\_\\_\\_\\_⟧，⟦y=______⟧'],
    ['3 < x 且 y > 2，|a|+|b|=5', '3 < x 且 y > 2，|a|+|b|=5'],
    [
      '| 函数 | 值 |\n|---|---|\n| $|x|$ | 正<br>或零 |',
      '函数\n值\n⟦|x|⟧\n正\n或零',
      '| 函数 | 值 |\n|---|---|\n| ⟦|x|⟧ | 正 或零 |',
    ],
  ],
  物理: [
    ['并联 R=R1*R2/(R1+R2)，功率 P=U*I', '并联 R=R1*R2/(R1+R2)，功率 P=U*I'],
    ['动能 \\(\\frac{1}{2}mv^2\\)，重力 $G=mg$', '动能 ⟦\\frac{1}{2}mv^2⟧，重力 ⟦G=mg⟧'],
    ['电能=功率*时间，功率=电压*电流', '电能=功率*时间，功率=电压*电流'],
    ['水温 $20\\celsius$，效率 $50%$', '水温 ⟦20\\celsius⟧，效率 ⟦50%⟧'],
    ['**答：**是*匀速*运动，不是~~变速~~运动', '<b>答：</b>是<i>匀速</i>运动，不是<s>变速</s>运动'],
    ['阻力$F_{\\mbox{阻}}=5\\text{N}$', '阻力⟦F_{\\mbox{阻}}=5\\text{N}⟧'],
  ],
  化学: [
    ['反应 $\\ce{2H2 + O2 ->[点燃] 2H2O}$ 放热', '反应 ⟦\\ce{2H2 + O2 ->[点燃] 2H2O}⟧ 放热'],
    ['Na_2CO_3与NaHCO_3的质量比为_______', 'Na_2CO_3与NaHCO_3的质量比为_______'],
    ['CO~2~与3~5 g铁、6~8 g铜', 'CO~2~与3~5 g铁、6~8 g铜'],
    [
      '$$\\begin{tabular}{|c|c|}\\hline 物质 & $m$ \\\\ \\hline 铁 & 5 \\\\ \\hline\\end{tabular}$$',
      '⟦\\begin{tabular}{|c|c|}\\hline 物质 & $m$ \\\\ \\hline 铁 & 5 \\\\ \\hline\\end{tabular}⟧',
    ],
  ],
  生物: [
    ['光合作用的场所是__叶绿体__，产物是____和____。', '光合作用的场所是__叶绿体__，产物是____和____。'],
    ['酶具有==高效性==和**专一性**', '酶具有<mark>高效性</mark>和<b>专一性</b>'],
  ],
  英语: [
    ['She __61__ (go) home and _62_ a book.', 'She __61__ (go) home and _62_ a book.'],
    ['I don`t think he can`t do it.', 'I don`t think he can`t do it.'],
    ['_Reading_ is fun, but snake_case_words are not.', '<i>Reading</i> is fun, but snake_case_words are not.'],
    ['The apple is $5 and the pear is $6.', 'The apple is $5 and the pear is $6.'],
    ['He is ___ (tall) than _ (I).', 'He is ___ (tall) than _ (I).'],
  ],
  语文: [
    ['“__________，飞入寻常百姓家。”', '“__________，飞入寻常百姓家。”'],
    ['*床前明月光，\n疑是地上霜。*', '<i>床前明月光，</i>\n<i>疑是地上霜。</i>'],
    ['加点字：**踌**躇，*满*志', '加点字：<b>踌</b>躇，<i>满</i>志'],
  ],
  历史: [['1840\\~1842年\\*，见[史料](https://a.cn/b_(c))', '1840~1842年*，见史料']],
  地理: [['苹果\\$5，梨$6；气温 -5~3 ℃ &lt; 10 ℃', '苹果$5，梨$6；气温 -5~3 ℃ < 10 ℃']],
  政治: [['苹果\\$5一斤，共 $x$ 元', '苹果$5一斤，共 ⟦x⟧ 元']],
  信息技术: [
    ['`a==b` 与 `c==d` 都是比较', '<code>a==b</code> 与 <code>c==d</code> 都是比较'],
    ['if a==b and c == d: x = y == z', 'if a==b and c == d: x = y == z'],
    ['用`print("$x_1$", 2*3*4)`输出', '用<code>print("$x_1$", 2*3*4)</code>输出'],
    ['`` a`b `` 和 `<br>`', '<code>a`b</code> 和 <code><br></code>'],
    ['用<p></p>表示段落：\n- <h1></h1>\n- <ul>', '用<p></p>表示段落：\n<h1></h1>\n<ul>'],
    ['输出 `$HOME`，共 $n$ 行', '输出 <code>$HOME</code>，共 ⟦n⟧ 行'],
    ['**2 ** 3 = 8**，3 ** 2 = 9', '<b>2 ** 3 = 8</b>，3 ** 2 = 9'],
  ],
  // The habits that models have.
  模型: [
    ['```markdown\n**惯性**\n\n质量越大\n```', '<b>惯性</b>\n质量越大'],
    ['好的：\n````md\n**甲**\n```\n**p;\n```\n乙\n````\n完', '好的：\n<b>甲</b>\n<code>**p;</code>\n乙\n完'],
    ['```\n**p = 1;\n```', '<code>**p = 1;</code>'],
    ['```\n- **惯性**\n```\n完', '<b>惯性</b>\n完'],
    ['```\n## 光合作用\n场所：叶绿体\n```', '光合作用\n场所：叶绿体'],
    ['```\n# 求和\ns = 1\n```', '<code># 求和</code>\n<code>s = 1</code>'],
    ['##总结\n#1 号', '总结\n#1 号'],
    ['<font color="red">注意</font>：<details>\n<summary>答案</summary>\n略</details>', '<b>注意</b>：<b>答案</b>\n略'],
    ['a_{n+1}=2a_n，10^{-3} m', 'a<sub>n+1</sub>=2a_n，10<sup>-3</sup> m'],
    ['**重点 **是惯性，**结论**是力，** 注意**方向', '<b>重点 </b>是惯性，<b>结论</b>是力，<b> 注意</b>方向'],
    ['|量|单位|\n|-|:-:|\n|力|-|', '量\n单位\n力\n-', '| 量 | 单位 |\n|-|:-:|\n| 力 | - |'],
    ['量 | 单位\n-|-\n力 | N\n所以选A', '量\n单位\n力\nN\n所以选A', '| 量 | 单位 |\n|-|-|\n| 力 | N |\n所以选A'],
    [
      '| 量 | 单位\n|--|--\n| 力 | N\n| 功 | J |',
      '量\n单位\n力\nN\n功\nJ',
      '| 量 | 单位 |\n|--|--|\n| 力 | N |\n| 功 | J |',
    ],
    ['H<sub>2</sub>O，10<sup>-3</sup> m，F<SUB>浮</SUB>', 'H<sub>2</sub>O，10<sup>-3</sup> m，F<sub>浮</sub>'],
    [
      '<b>答</b>：<strong>选</strong><u>甲</u><i>乙</i>和<em>丙</em><s>丁</s>和<del>戊</del>',
      '<b>答</b>：<b>选</b><u>甲</u><i>乙</i>和<i>丙</i><s>丁</s>和<s>戊</s>',
    ],
    ['3 &times; 10 &le; 90&deg;，&#8451;&nbsp;&ldquo;甲&rdquo;', '3 × 10 ≤ 90°，℃\u00A0“甲”'],
    [
      '\\ce{H2O} 中 v=\\frac{s}{t}=5\\,\\text{m/s}^2，答案 \\boxed{\\text{B}}。',
      '⟦\\ce{H2O}⟧ 中 v=⟦\\frac{s}{t}⟧=5 ⟦\\text{m/s}^2⟧，答案 ⟦\\boxed{\\text{B}}⟧。',
    ],
    ['由\\ding{172}得 3 \\times \\sqrt[3]{8}，\\sin 30\\degree', '由⟦\\ding{172}⟧得 3 × ⟦\\sqrt[3]{8}⟧，sin 30°'],
    ['解得$x=1\\\\y=2$，$$x&=1\\\\y&=2$$', '解得⟦x=1\\\\y=2⟧，\n⟦x&=1\\\\y&=2⟧'],
  ],
};
