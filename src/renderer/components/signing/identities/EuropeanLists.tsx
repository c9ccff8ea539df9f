/*
 * Shows the state of the European trusted lists and lets the user update them now or
 * automatically. The status is read when the component opens and again after each action, so the
 * text and the checkbox follow what `eutl` reports and not what was asked for. Outcomes are said
 * through the dialog's `tell`; a failed reading of the status stays silent.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { EutlStatus } from '../../../../core/signing/trustedLists';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row } from '../../kit/controls/fields';
import { shownDay } from '../certificates/shownDay';
import type { Tell } from './IdentitiesDialog';

/** The authorities that the states of the European Union vouch for. */
export function EuropeanLists({ tell }: { tell: Tell }) {
  const { eutl } = useAppWindow().platform.signing;
  // Undefined until the first reading, and for good if that one fails: the text then stays at «
  // Lecture… », but the button can still be used.
  const [status, setStatus] = useState<EutlStatus>();
  const [isUpdating, setUpdating] = useState(false);

  // Without it the rest of the dialog still works.
  const read = () => eutl.status().then(setStatus, () => {});
  // `read` is a new function at each render; as an effect event it can be called from an effect
  // that runs only on mounting.
  const open = useEffectEvent(read);
  useEffect(() => void open(), []);

  // An update can succeed in part: the lists that were not read are named at the end of the
  // message, as in « ; non lues : A, B » for two of them. A complete failure is caught here rather
  // than in `tell`, so that the message says which list it concerns.
  async function update() {
    setUpdating(true);
    await tell(
      () =>
        eutl.update().then(
          ({ count, countries, failed }) =>
            t(
              'Liste de confiance de l’UE à jour : {count} autorité(s) qualifiée(s), {countries} liste(s) nationale(s){x}.',
              { count, countries, x: failed.length ? t(' ; non lues : {list}', { list: failed.join(', ') }) : '' },
            ),
          error => t('Liste de confiance de l’UE : {cleanError}', { cleanError: describeLoadError(error) }),
        ),
      t('Lecture de la liste de confiance de l’UE et des listes nationales…'),
    );
    setUpdating(false);
    // Read again whether or not the update succeeded. Until this is done the text still shows the
    // former count and date.
    await read();
  }

  // Compared with `false` because an unknown status is no refusal: while it is undefined, the
  // button and the checkbox stay enabled.
  const cannotCheck = status?.canCheck === false;
  return (
    <>
      <p className="hint">
        {t(
          'Les autorités qualifiées des listes de confiance européennes (certificats qualifiés, horodatages qualifiés) sont reconnues pour vérifier les signatures, en plus de celles de Windows ; le rapport indique alors « Source fiable : liste de confiance de l’UE ».',
        )}
      </p>
      <p>{status ? stateText(status) : t('Lecture…')}</p>
      {cannotCheck && (
        <p className="hint">
          {t(
            'Ces listes ne peuvent pas être lues sur ce poste : il manque au programme les certificats qui prouvent qu’elles viennent de la Commission européenne. Votre service informatique peut les ajouter.',
          )}
        </p>
      )}
      <Row>
        <Button disabled={isUpdating || cannotCheck} onClick={update}>
          {isUpdating ? t('Mise à jour…') : t('Mettre à jour')}
        </Button>
        <Checkbox
          label={t('Mise à jour automatique (tous les 7 jours, Internet)')}
          disabled={cannotCheck}
          checked={status?.auto ?? true}
          onChange={on => void tell(async () => void (await eutl.setAuto(on).then(read)))}
        />
      </Row>
    </>
  );
}

/**
 * Without a date nothing has been downloaded yet, so the counts are left out.
 */
const stateText = ({ updatedAt, count, countries }: EutlStatus) =>
  updatedAt
    ? t('{count} autorité(s) qualifiée(s) de {countries} pays, mise à jour le {toLocaleDateString}.', {
        count,
        countries,
        toLocaleDateString: shownDay(updatedAt),
      })
    : t('Pas encore téléchargée.');
