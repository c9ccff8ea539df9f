/**
 * The character sets of WordPerfect that texts need. In each, a character stands at its number; where there is a space,
 * it is ASCII, an accent alone, or nothing.
 */
const CHARSETS: readonly (readonly [set: number, characters: string])[] = [
  [
    1,
    ' ·         ʼ  °        ßĸ ÁáÂâÄäÀàÅåÆæÇçÉéÊêËëÈèÍíÎîÏïÌìÑñÓóÔôÖöÒòÚúÛûÜüÙùŸÿÃãĐđØøÕõÝýÐðÞþĂăĀāĄąĆćČč' +
      'ĈĉĊċĎďĚěĖėĒēĘęǴǵĞğǦǧĢģĜĝĠġĤĥĦħİ ĪīĮįĨĩĲĳĴĵĶķĹĺĽľĻļĿŀŁłŃń ŉŇňŅņŐőŌōŒœŔŕŘřŖŗŚśŠšŞşŜŝŤťŢţŦŧŬŭŰűŪūŲųŮůŨũ' +
      'ŴŵŶŷŹźŽžŻżŊŋ',
  ],
  [3, '░▒▓█'],
  [4, '●○■• ¶§¡¿«»£¥₧ƒªº½¼¢²ⁿ®©¤¾³‛’‘‟”“–—‹›○□†‡™℠℞●◦■▪□▫‒ﬀﬃﬄﬁﬂ… ₣₢₠₤‚„⅓⅔⅛⅜⅝⅞ⓂⓅ€℅℆‰№—¹'],
  [6, '−±≤≥∝ ∕∖÷∣⟨⟩∼≈≡∈∩∥∑∞¬→←↑↓↔↕▸◂▴▾⋅·∘∙Å°µ‾×∫∏∓∇∂′″→ℯℓℏℑℜ℘⇄⇆⇒⇐⇑⇓⇔⇕↗↘↖↙∪⊂⊃⊆⊇∍∅⌈⌉⌊⌋≪≫∠⊗⊕⊖⨸⊙∧∨⊻⊤⊥⌒⊢⊣□■◊◆⟦⟧≠' + '≢∵∴∷∮'],
  [8, 'ΑαΒβΒϐΓγΔδΕεΖζΗηΘθΙιΚκΛλΜμΝνΞξΟοΠπΡρΣσΣςΤτΥυΦϕΧχΨψΩωάέήίϊόύϋώ'],
  [10, 'АаБбВвГгДдЕеЁёЖжЗзИиЙйКкЛлМмНнОоПпРрСсТтУуФфХхЦцЧчШшЩщЪъЫыЬьЭэЮюЯяҐґЂђЃѓЄєЅѕІіЇїЈјЉљЊњЋћЌќЎўЏџ'],
];

let places: ReadonlyMap<string, readonly [set: number, number: number]> | undefined;

/** Where a character stands that isn't ASCII. */
export function wpCharacter(character: string): readonly [set: number, number: number] | undefined {
  places ??= readPlaces();
  return places.get(character);
}

function readPlaces() {
  const found = new Map<string, readonly [set: number, number: number]>();
  for (const [set, characters] of CHARSETS) {
    for (let number = 0; number < characters.length; number++) {
      const character = characters.charAt(number);
      if (character !== ' ' && !found.has(character)) found.set(character, [set, number]);
    }
  }
  return found;
}
