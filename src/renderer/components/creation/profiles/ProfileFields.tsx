/*
 * Draws the groups of fields of the profile dialog: quality and version, document properties with
 * custom fields, and the view on opening. The components keep no state: they show the profile they
 * are given and report each edit through `onChange` as a partial profile. The caller has to merge
 * that and render again, or the controls would go on showing the old value. The lists of choices
 * are built once for the module and shared by every render.
 */
import type { CreationProfile } from '../../../../core/creationProfiles/profile';
import { PDF_VERSIONS } from '../../../../core/creationProfiles/readProfile';
import { DEFAULT_LANGUAGE } from '../../../../core/ocr/languages/ocrLanguages';
import { OPTIMIZE_LEVELS } from '../../../../core/reduction/levels';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Field, optionsOf, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { OcrLanguageSelect } from '../../kit/ocrLanguages/OcrLanguageSelect';

/**
 * `onChange` gets only the fields that differ, such as `{ zoom: 'page' }`. A list like `custom` is
 * replaced as a whole, so it must come complete.
 */
interface ProfileFieldsProps {
  profile: CreationProfile;
  onChange(change: Partial<CreationProfile>): void;
}

/**
 * The type argument ties the keys to the values that the profile allows. Like the other lists
 * here, it calls `t` when the module is loaded, so the labels are in the language set at that
 * moment.
 */
const IMAGES = optionsOf<CreationProfile['images']>({
  keep: t('Telles quelles'),
  print: t('Impression (300 ppp)'),
  balanced: t('Équilibrée (150 ppp)'),
  screen: t('Écran, plus léger (100 ppp)'),
});

/**
 * The choices follow `PDF_VERSIONS`, so a version added there appears here with its label, as
 * "1.7" would give "PDF 1.7".
 */
const VERSIONS = PDF_VERSIONS.map(value => ({ value, label: `PDF ${value}` }));

/**
 * Null is a choice of its own here: no further compression, which leaves the images to the setting
 * above. The other choices store the id of a level, and their labels are translated here.
 */
const COMPRESSIONS = [
  { value: null, label: t('aucune (qualité des images ci-dessus)') },
  ...OPTIMIZE_LEVELS.map(({ id, label }) => ({ value: id, label: t(label) })),
];

/**
 * The first choice leaves the layout to the reader's own setting, as it does in the two lists
 * below.
 */
const LAYOUTS = optionsOf<CreationProfile['layout']>({
  '': t('réglage du lecteur'),
  single: t('une page à la fois'),
  continuous: t('continue'),
  twoPages: t('deux pages (livre)'),
});

const PANELS = optionsOf<CreationProfile['panel']>({
  '': t('réglage du lecteur'),
  none: t('aucun'),
  bookmarks: t('signets'),
  thumbnails: t('vignettes'),
  fullscreen: t('plein écran'),
});

const ZOOMS = optionsOf<CreationProfile['zoom']>({
  '': t('réglage du lecteur'),
  page: t('page entière'),
  width: t('largeur de la page'),
});

/**
 * Most controls map to one field, but two of them are tied to others. PDF/UA needs tags, so it
 * shows the tags box ticked and locked. The OCR box and the language share the field `ocr`:
 * ticking stores the default language, unticking stores null, so a language chosen before is not
 * remembered when the box is ticked again.
 */
export function QualityFields({ profile, onChange }: ProfileFieldsProps) {
  // Absent optional fields get the value that the controls need. `tagged` and `pdfua` stay
  // separate: with `tagged` false and `pdfua` true the tags box is ticked, and once PDF/UA is
  // unticked it shows the stored false again, because changing one never writes the other.
  const { images, version, tagged, pdfua = false, compression = null, ocr } = profile;
  // For plain yes-or-no fields. The double negation makes an absent field false, so that the
  // checkbox always gets a boolean.
  const flag = (field: 'embedFonts' | 'grayscale' | 'web' | 'mrc', label: string, title?: string) => (
    <Checkbox {...{ label, title }} checked={!!profile[field]} onChange={checked => onChange({ [field]: checked })} />
  );
  return (
    <Section icon="gear" title={t('Qualité et version')}>
      <Row>
        <Field label={t('Images')}>
          <Select value={images} options={IMAGES} onChange={images => onChange({ images })} />
        </Field>
        <Field label={t('Version du PDF')}>
          <Select value={version} options={VERSIONS} onChange={version => onChange({ version })} />
        </Field>
      </Row>
      <Field label={t('Compression')}>
        <Select
          title={t('Niveaux de Réduire la taille ; « Personnalisé » reprend les réglages de cette boîte.')}
          value={compression}
          options={COMPRESSIONS}
          onChange={compression => onChange({ compression })}
        />
      </Field>
      <Checkbox
        label={t('PDF avec balises')}
        title={t('Structure lue par les lecteurs d’écran (titres, paragraphes, figures).')}
        checked={tagged || pdfua}
        disabled={pdfua}
        onChange={tagged => onChange({ tagged })}
      />
      <Checkbox
        label={t('Conformité PDF/UA')}
        title={t(
          'Document balisé, titre affiché et langue ; déclaré PDF/UA-1 seulement s’il passe les contrôles d’accessibilité.',
        )}
        checked={pdfua}
        onChange={pdfua => onChange({ pdfua })}
      />
      {flag(
        'embedFonts',
        t('Incorporer les polices'),
        t('Polices manquantes des documents d’origine incorporées depuis celles du poste.'),
      )}
      {flag('grayscale', t('Niveaux de gris'))}
      {flag(
        'web',
        t('Optimiser pour le Web'),
        t('PDF linéarisé : la première page s’affiche avant la fin du téléchargement.'),
      )}
      <Row>
        <Checkbox
          label={t('PDF avec recherches (OCR)')}
          title={t('Texte des pages sans texte (numérisées, images) reconnu et rendu cherchable.')}
          checked={!!ocr}
          onChange={checked => onChange({ ocr: checked ? DEFAULT_LANGUAGE : null })}
        />
        {ocr && <OcrLanguageSelect label={t('Langue')} value={ocr} onChange={ocr => onChange({ ocr })} />}
      </Row>
      {flag(
        'mrc',
        t('PDF MRC'),
        t('Pages numérisées compressées : texte net, fond allégé ; pages nées numériques gardées.'),
      )}
    </Section>
  );
}

/**
 * Standard properties are single texts, while `custom` is a list of name and value pairs, edited
 * by position. Adding appends an empty pair, and removing filters out one position, so the later
 * pairs move up by one. Nothing here refuses empty or repeated names.
 */
export function PropertyFields({ profile, onChange }: ProfileFieldsProps) {
  const { custom } = profile;
  // An absent property is shown as an empty text, which keeps the input controlled from the first
  // render on.
  const text = (field: 'title' | 'author' | 'subject' | 'keywords', label: string, placeholder?: string) => (
    <Field label={label}>
      <input
        type="text"
        placeholder={placeholder}
        value={profile[field] ?? ''}
        onChange={({ target }) => onChange({ [field]: target.value })}
      />
    </Field>
  );
  // Copies the list and the one pair that changes, and leaves the other pairs as they are. With
  // `at` 1 and `{ value: 'Paris' }`, the second pair keeps its name and gets the new value. The
  // profile itself is never changed in place.
  const changeField = (at: number, changed: Partial<(typeof custom)[number]>) =>
    onChange({ custom: custom.map((field, index) => (index === at ? { ...field, ...changed } : field)) });
  return (
    <>
      <Section icon="file" title={t('Propriétés du document')}>
        {text('title', t('Titre'), t('vide : celui du fichier d’origine ; {nom} : nom du fichier'))}
        {text('author', t('Auteur'), t('vide : celui du fichier d’origine'))}
        <Row>
          {text('subject', t('Sujet'))}
          {text('keywords', t('Mots-clés'), t('séparés par des virgules'))}
        </Row>
      </Section>
      <Section icon="text" title={t('Champs personnalisés')}>
        {custom.map(({ name, value }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the fields have nothing else of their own
          <Row key={index} className="profile-property">
            <input
              type="text"
              aria-label={t('Nom du champ')}
              placeholder={t('Nom (ex. Service)')}
              value={name}
              onChange={({ target }) => changeField(index, { name: target.value })}
            />
            <input
              type="text"
              aria-label={t('Valeur du champ')}
              placeholder={t('Valeur')}
              value={value}
              onChange={({ target }) => changeField(index, { value: target.value })}
            />
            <Button onClick={() => onChange({ custom: custom.filter((_, other) => other !== index) })}>
              {t('Retirer')}
            </Button>
          </Row>
        ))}
        <Button onClick={() => onChange({ custom: [...custom, { name: '', value: '' }] })}>
          {t('Ajouter un champ')}
        </Button>
      </Section>
    </>
  );
}

/**
 * The three choices are independent of each other: each reports its own field and leaves the
 * others alone.
 */
export function OpeningFields({ profile: { layout, panel, zoom }, onChange }: ProfileFieldsProps) {
  return (
    <Section icon="eye" title={t('Vue à l’ouverture')}>
      <Row className="profile-opening">
        <Field label={t('Pages')}>
          <Select value={layout} options={LAYOUTS} onChange={layout => onChange({ layout })} />
        </Field>
        <Field label={t('Volet')}>
          <Select value={panel} options={PANELS} onChange={panel => onChange({ panel })} />
        </Field>
        <Field label={t('Zoom')}>
          <Select value={zoom} options={ZOOMS} onChange={zoom => onChange({ zoom })} />
        </Field>
      </Row>
    </Section>
  );
}
