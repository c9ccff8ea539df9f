// What the buttons of the panel and the menu of a tag do, with its questions.
import { STANDARD_TYPES } from '../../../../core/structure/standardTypes';
import { t } from '../../../i18n';
import { askConfirm } from '../../kit/dialogs/prompts';
import { askAnnotationTagging } from './askAnnotationTagging';
import { askArtifact } from './askArtifact';
import { askProperties } from './askProperties';
import { tagOf } from './tagLines';
import type { Tags } from './useTags';

export const rolesOf = ({ reading }: Tags) =>
  [...new Set([...STANDARD_TYPES, ...Object.keys(reading?.tree.roleMap ?? {})])].sort((a, b) => a.localeCompare(b));

export function tagCommands(tags: Tags, newRole: string) {
  const { kids, selected, marked, edit, isBusy } = tags;
  const onTag = !!selected && !isBusy;
  return {
    canAdd: !isBusy,
    canChange: onTag,
    canPaste: onTag && !!tags.cutKey,
    canMerge: onTag && marked.size > 0,

    createRoot: () => edit(t('créer la racine des balises'), { kind: 'root' }),
    add: () => edit(t('nouvelle balise'), { kind: 'add', parent: selected?.path ?? [], role: newRole }),

    async remove() {
      if (!onTag) return;
      const { path, role } = selected;
      const isSure = await askConfirm({
        title: t('Supprimer la balise'),
        message: t('Supprimer la balise <{role}> et celles qu’elle contient ? Leur contenu ne sera plus balisé.', {
          role,
        }),
        confirm: t('Supprimer'),
      });
      if (isSure) await edit(t('supprimer la balise'), { kind: 'remove', path });
    },

    removeEmpty: () =>
      edit(t('supprimer les balises vides'), { kind: 'removeEmpty' }, ({ count: n = 0 }) =>
        t('{n} balise(s) vide(s) supprimée(s).', { n }),
      ),

    async makeArtifact() {
      if (!onTag) return;
      const as = await askArtifact(selected.role);
      if (as)
        await edit(t('changer en artefact'), { kind: 'artifact', path: selected.path, as }, ({ count: n = 0 }) =>
          t('{n} partie(s) du contenu marquée(s) comme artefact.', { n }),
        );
    },

    async merge() {
      const paths = [selected, ...Array.from(marked, key => tagOf(kids, key))].flatMap(node =>
        node ? [node.path] : [],
      );
      await edit(t('fusionner les balises'), { kind: 'merge', paths }, ({ count: n = 0 }) =>
        t('{n} balises fusionnées.', { n }),
      );
    },

    async changeProperties() {
      if (!onTag) return;
      const properties = await askProperties(selected, rolesOf(tags));
      if (properties) await edit(t('propriétés de la balise'), { kind: 'properties', path: selected.path, properties });
    },

    async tagAnnotations() {
      const options = await askAnnotationTagging();
      if (options)
        await edit(t('baliser les annotations'), { kind: 'annotations', options }, ({ count: n = 0 }) =>
          t('{n} commentaire(s), lien(s) ou champ(s) balisé(s).', { n }),
        );
    },
  };
}

export type TagCommands = ReturnType<typeof tagCommands>;
