import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { issue } from '../../../../test/fixtures/authority';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import { testWith } from '../../../../test/testWith';
import { ldapSearch } from './ldapSearch';

/** A helper program that does this. */
function helper(script: string) {
  const exe = join(temporaryFolder(), 'outils');
  writeFileSync(exe, `#!${process.execPath}\n${script}`, { mode: 0o755 });
  return exe;
}

testWith.scripts.each([
  ['annuaire.fr', '', 'Anne', 'LDAP://annuaire.fr --ssl 0', 'Anne'],
  [' LDAP://annuaire.fr:3890/ ', ' dc=fr ', ' Anne ', 'LDAP://annuaire.fr:3890/dc=fr --ssl 0', 'Anne'],
  ['ldaps://annuaire.fr//', '', 'A*)(cn=\\', 'LDAP://annuaire.fr:636 --ssl 1', 'A\\2a\\29\\28cn=\\5c'],
  ['LDAPS://annuaire.fr:1636', '', 'é\0', 'LDAP://annuaire.fr:1636 --ssl 1', 'é\\00'],
])('%s is asked for people by a filter that nothing typed can change', async (server, base, query, args, text) => {
  const der = Buffer.from(issue('Anne').certificate.der).toString('base64');
  const exe = helper(`
    const mail = process.argv.slice(2).join(' '), name = process.env.OSTREL_LDAP_FILTER, der = ${JSON.stringify(der)};
    console.log(JSON.stringify([{ name, mail, certs: der }, { mail, certs: ['', 'AAAA', der] }, { name, certs: [] }, 1]));`);
  const people = await ldapSearch(server, base, query, exe);
  expect(people).toEqual([
    {
      name: `(|(mail=${text})(cn=*${text}*)(displayName=*${text}*)(sn=${text}*))`,
      mail: `annuaire --chemin ${args}`,
      certificates: [expect.any(Uint8Array)],
    },
    { name: '', mail: `annuaire --chemin ${args}`, certificates: [expect.any(Uint8Array)] },
  ]);
});

testWith.scripts.each([
  ['The server is not operational.', 'Annuaire injoignable'],
  ['Le serveur n’est pas opérationnel.', 'Annuaire injoignable'],
  ['Une syntaxe de DN non valide', 'Base de recherche invalide'],
  ['There is no such object on the server.', 'Base de recherche introuvable'],
  ["Le nom d'utilisateur ou mot de passe est incorrect", 'refuse l’accès'],
  ['La taille limite de cette requête a été dépassée.', 'Trop de personnes'],
  ['0x8007203a', 'Recherche dans l’annuaire impossible : 0x8007203a'],
])('« %s » is told as a sentence', async (error, sentence) => {
  const exe = helper(`console.log(${JSON.stringify(JSON.stringify({ error }))}); process.exitCode = 1`);
  await expect(ldapSearch('annuaire.fr', '', 'Anne', exe)).rejects.toThrow(sentence);
});

testWith.scripts(
  'nothing is started for an address or a query that is none, nor without a helper program',
  async () => {
    const exe = helper('');
    for (const server of ['', 'ldaps://', 'annuaire fr', 'annuaire.fr;$(id)'])
      await expect(ldapSearch(server, '', 'Anne', exe)).rejects.toThrow('Adresse de l’annuaire invalide');
    await expect(ldapSearch('annuaire.fr', '', '  ', exe)).rejects.toThrow('Indiquez un nom');
    await expect(ldapSearch('annuaire.fr', '', 'Anne', `${exe}-absent`)).rejects.toThrow('Windows seulement');
  },
);
