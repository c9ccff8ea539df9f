import { describe, expect, test } from 'vitest';
import { checkTexts } from '../../../scripts/texts/checkTexts.ts';
import { findAllTexts, findTexts } from '../../../scripts/texts/findTexts.ts';
import { formatRows, type Row, readTexts, withoutDoubles } from '../../../scripts/texts/rows.ts';

describe('the texts of the program', () => {
  const files = withoutDoubles(readTexts());

  test('one row a line, none twice (npx vitest run src/shared/texts -u puts it right)', async () => {
    for (const { path, rows } of files) await expect.soft(formatRows(rows)).toMatchFileSnapshot(path);
  });

  test('each has its row, and each row its text', () => {
    const faults = checkTexts(findAllTexts(), files);
    if (faults.length > 0) throw new Error(`\n${faults.join('\n')}\n`);
  });
});

describe('the check', () => {
  const OPEN: Row = ['Ouvrir « {name} » ?', 'Open “{name}”?', '„{name}“ öffnen?', '¿Abrir «{name}»?'];
  const check = (code: string, ...rows: Row[]) =>
    checkTexts(findTexts('src/main/a.ts', code), [{ path: 'a.json', rows }]).join('\n');

  test('finds every way to hand over a text', () => {
    const { uses } = findTexts(
      'src/renderer/a.tsx',
      `import { t as translate } from '../i18n'
       const é = <b title={t('a')}>{open ? t(\`b\`) : t(many ? 'c' : ('d' as string))}</b>
       ts('Annuler', 'e'); translate('f' + 'g'); french('h'); t(é.label ?? 'i'); t(é); other('k')`,
    );
    expect(uses.map(use => `${use.place.split(':')[1]}${use.text}`).join(' ')).toBe('2a 2b 2c 2d 3e 3fg 3h 3i');
  });

  test('has nothing to say of a good row', () => {
    expect(check("() => t('Ouvrir « {name} » ?', { name })", OPEN)).toBe('');
  });

  test.each<[fault: string, code: string, rows: Row[], complaint: string]>([
    ['a text without row', "() => t('Ouvrir')", [], 'src/main/a.ts:1: no row for « Ouvrir »'],
    ['its row to paste', "() => t('Ouvrir')", [], '["Ouvrir", "", "", ""],'],
    [
      'a row that differs by an apostrophe',
      '() => t("l\'objet")',
      [['l’objet', 'a', 'b', 'c']],
      '["l\'objet", "a", "b", "c"],',
    ],
    ['a row without text', '', [OPEN], 'a.json:2: nothing uses'],
    ['code that it cannot read', "t('A'", [], 'src/main/a.ts: '],
    ['a text without mark', "const label = 'A'", [['A', 'a', 'b', 'c']], "a.ts:1: write french('…') around"],
    [
      'two translations',
      "french('A')",
      [
        ['A', 'a', 'b', 'c'],
        ['A', 'a', 'b', 'd'],
      ],
      'a.json:3 and src/shared/texts/a.json:2 differ',
    ],
    ['a hole', `() => t(\`Ouvrir \${name}\`)`, [], 'a text put together'],
    ['a placeholder without value', "() => t('Ouvrir « {name} » ?', { x })", [OPEN], 'no value for {name}'],
    ['a language frozen at the start', "const title = t('A')", [['A', 'a', 'b', 'c']], 'before the language is known'],
    ['another placeholder', "french('{n} p')", [['{n} p', '{n} p', '{m} p', '{n} p']], '(de) has other placeholders'],
    ['an empty translation', "french('A')", [['A', 'a', 'b', '']], '(es) is missing'],
    ['a lost joint', "french(' le {x}')", [[' le {x}', ' on {x}', 'am {x}', ' el {x}']], '(de) begins and ends with'],
  ])('sees %s', (_fault, code, rows, complaint) => {
    expect(check(code, ...rows)).toContain(complaint);
  });
});
