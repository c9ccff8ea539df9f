import { Directory, refusal } from '../calls/directory';
import type { Command } from '../command';

/** Directories name them in one way or the other. */
const CERTIFICATES = ['userCertificate;binary', 'userCertificate'];

function findPeople(directory: Directory, base: string) {
  const filter = `(&(userCertificate=*)${process.env.OSTREL_LDAP_FILTER})`;
  const wanted = ['displayName', 'cn', 'mail', ...CERTIFICATES];
  return directory.search({ base, isDeep: true, filter, wanted }).map(valuesOf => ({
    name: String([...valuesOf('displayName'), ...valuesOf('cn')][0] ?? ''),
    mail: String(valuesOf('mail')[0] ?? ''),
    certs: [...new Set(CERTIFICATES.flatMap(valuesOf).map(der => der.toString('base64')))],
  }));
}

/** Some directories show nobody to those whom they don't know. */
function showsPeople(directory: Directory, base: string) {
  try {
    return directory.search({ base, isDeep: true, filter: '(userCertificate=*)', wanted: ['cn'], most: 1 }).length > 0;
  } catch {
    // There are more.
    return true;
  }
}

const run: Command = ({ option }) => {
  const [, host = '', base] = /^LDAP:\/\/([^/]*)\/?(.*)$/i.exec(option('--chemin')) ?? [];
  const connect = () => new Directory(host, option('--ssl') === '1');
  const directory = connect();
  const [root] = directory.search({
    base: '',
    isDeep: false,
    filter: '(objectClass=*)',
    wanted: ['defaultNamingContext', 'namingContexts', 'supportedSASLMechanisms'],
  });
  const about = (attribute: string) => root?.(attribute).map(String) ?? [];
  const [place = ''] = [base, ...about('defaultNamingContext'), ...about('namingContexts')].filter(name => name);

  // Directories that know no Windows sessions, such as those of certificate authorities, answer anyone.
  const knowsSessions = about('supportedSASLMechanisms').includes('GSS-SPNEGO');
  if (knowsSessions && directory.logOn()) return findPeople(directory, place);
  const asUnknown = knowsSessions ? connect() : directory;
  asUnknown.stayUnknown();
  const people = findPeople(asUnknown, place);
  if (knowsSessions && people.length === 0 && !showsPeople(asUnknown, place)) throw refusal();
  return people;
};
export default run;
