import type { SignatureResult } from '../../../../core/signing/request';
import { locale, t } from '../../../i18n';

/** What the user is told of his signature. */
export const signedText = (result: Omit<SignatureResult, 'bytes'>, certifies: boolean, location: string) =>
  t('{x} par {name}{when}{longTerm} : {location}', {
    x: certifies ? t('Certifié') : t('Signé numériquement'),
    name: result.certificate.name,
    when: timeText(result),
    longTerm: longTermText(result),
    location,
  });

function timeText({ timestamp, timestampError }: Pick<SignatureResult, 'timestamp' | 'timestampError'>) {
  if (timestamp)
    return t(', horodaté le {toLocaleString}', { toLocaleString: new Date(timestamp).toLocaleString(locale) });
  if (timestampError === undefined) return '';
  return t(' (horodatage impossible : heure de ce poste retenue — {replace})', {
    replace: timestampError.replace(/\.$/, ''),
  });
}

function longTermText({ ltv }: Pick<SignatureResult, 'ltv'>) {
  if (!ltv) return '';
  const { certificates, responses, missing } = ltv;
  return missing.length
    ? t(' ; validation à long terme incomplète (révocation non obtenue pour {join})', { join: missing.join(', ') })
    : t(' ; validation à long terme ajoutée ({certificates} certificat(s), {responses} réponse(s) de révocation)', {
        certificates,
        responses,
      });
}
