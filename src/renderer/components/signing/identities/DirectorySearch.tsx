/*
 * Looks for people in an LDAP directory and approves the certificates of those found. The search
 * goes through `tell`, since it alters nothing that the dialog lists; approval goes through
 * `changing`, after which the approved identities are read again. Server and base are remembered
 * from one search to the next, while the query and the results live only as long as the component.
 */
import { useId, useState } from 'react';
import type { DirectoryPerson } from '../../../../core/signing/directory';
import { t } from '../../../i18n';
import { keepDirectory, loadDirectory } from '../../../state/signing/directory';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Row } from '../../kit/controls/fields';
import { onEnter } from '../../kit/keys/onEnter';
import type { Tell } from './IdentitiesDialog';

interface DirectorySearchProps {
  tell: Tell;
  /** For work after which other identities are approved. */
  changing: Tell;
}

/** The results stand at the end of a long dialog, below what was asked. */
const showResults = (list: HTMLElement | null) => list?.previousElementSibling?.scrollIntoView();

/** Certificates of other people, from the directory of the organisation. */
export function DirectorySearch({ tell, changing }: DirectorySearchProps) {
  const { signing } = useAppWindow().platform;
  // The function itself is passed, not its result, so the remembered directory is read at the
  // first render and not at each keystroke.
  const [{ server, base }, setDirectory] = useState(loadDirectory);
  const [query, setQuery] = useState('');
  const [people, setPeople] = useState<readonly DirectoryPerson[]>([]);
  // Start of the ids that tie each button to a person: the buttons all say the same, so the first
  // is described by the name under `${group}-0`.
  const group = useId();
  const [searching, setSearching] = useState(false);
  // Spaces alone count as empty. The base is left out because a search may do without it.
  const canSearch = !searching && !!server.trim() && !!query.trim();

  async function search() {
    // Enter in the query field calls this directly, without passing by the disabled button, so the
    // check is needed here too.
    if (!canSearch) return;
    setSearching(true);
    // Former results must not stand beside a new search, or remain when it fails. Taking the list
    // away also means that the next one is mounted afresh, and only then does `showResults` run
    // again and scroll.
    setPeople([]);
    // Kept before the search, so that the entries are remembered even when the server does not
    // answer.
    keepDirectory({ server, base });
    await tell(async () => {
      const found = await signing.ldapSearch(server, base, query);
      setPeople(found);
      return found.length
        ? t('{n} {n|personne trouvée|personnes trouvées}.', { n: found.length })
        : t('Aucune personne avec un certificat dans l’annuaire pour cette recherche.');
    });
    // Reached after a failure too, because `tell` turns a rejection into a message; if it let it
    // through, the button would stay disabled.
    setSearching(false);
  }

  const approve = (label: string, { certificates }: DirectoryPerson) =>
    changing(async () => {
      // `false` approves the certificates for themselves, not as roots that vouch for others.
      const added = await signing.trust.add(certificates, false);
      // Null and 0 differ: null says nothing, 0 says that the certificate was approved already,
      // and 2 is announced as two approved.
      if (added === null) return undefined;
      return added
        ? t('{name} : {added} certificat(s) approuvé(s).', { name: label, added })
        : t('{name} : certificat déjà approuvé.', { name: label });
    });

  return (
    <>
      <p className="hint">
        {t(
          'Annuaire de la collectivité, Active Directory ou annuaire d’une autorité de certification : les certificats publics trouvés (par nom ou adresse e-mail) peuvent être approuvés directement.',
        )}
      </p>
      <Row className="directory-fields">
        <input
          aria-label={t('Adresse de l’annuaire')}
          placeholder={t('Annuaire ({example})', { example: 'annuaire.mairie.fr, ldaps://…' })}
          value={server}
          onChange={({ target }) => setDirectory({ server: target.value, base })}
        />
        <input
          aria-label={t('Base de recherche')}
          placeholder={t('Base (facultative, ex. {example})', { example: 'dc=mairie,dc=fr' })}
          value={base}
          onChange={({ target }) => setDirectory({ server, base: target.value })}
        />
      </Row>
      <Row className="directory-fields">
        <input
          aria-label={t('Personne à rechercher')}
          placeholder={t('Nom ou adresse e-mail')}
          value={query}
          onChange={({ target }) => setQuery(target.value)}
          onKeyDown={onEnter(search)}
        />
        <Button disabled={!canSearch} onClick={search}>
          {searching ? t('Recherche…') : t('Rechercher')}
        </Button>
      </Row>
      {people.length > 0 && (
        <ul className="identities" ref={showResults}>
          {people.map((person, index) => {
            const { name, mail, certificates } = person;
            // With an empty name the address becomes the label, and `name && mail` below then
            // keeps it from being shown twice.
            const label = name || mail;
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: two people can have one name, and the list never changes
              <li key={index}>
                <div className="copyable">
                  <p>
                    <strong id={`${group}-${index}`}>{label}</strong>
                    {name && mail && ` · ${mail}`}
                  </p>
                  <p className="hint">{t('{n} certificat(s) public(s)', { n: certificates.length })}</p>
                </div>
                <Button aria-describedby={`${group}-${index}`} onClick={() => approve(label, person)}>
                  {t('Approuver')}
                </Button>
              </li>
            );
          })}
        </ul>
      )}
    </>
  );
}
