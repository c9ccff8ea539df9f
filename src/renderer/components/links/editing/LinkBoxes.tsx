import '../../kit/placed/cornerHandle.css';
import { memo } from 'react';
import { type Matrix, transformRect } from '../../../../core/geometry/geometry';
import type { ReadLink } from '../../../../core/links/linkAnnotations';
import type { NewLink } from '../../../../core/links/newLink';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import { classes } from '../../kit/classes';
import { describeChain, describeTarget, type PageNumberOf } from '../describeTarget';
import { linkFrame } from '../linkFrame';

interface Placing {
  toLayer: Matrix;
  pageNumberOf: PageNumberOf;
}

interface LinkBoxProps extends Placing {
  link: NewLink;
  isChosen: boolean;
  hasHandle: boolean;
}

/** Each link draws only when it changes: a page may have a thousand. */
export const LinkBox = memo(function LinkBox({ link, isChosen, hasHandle, toLayer, pageNumberOf }: LinkBoxProps) {
  const { id, target, then, style, locked } = link;
  const label = describeTarget(target, pageNumberOf);
  const title = locked
    ? t('{describe} — lien protégé : double-clic pour ses propriétés (case « Protégé »)', { describe: label })
    : t('{describe}{x} — glisser pour déplacer, double-clic pour changer la cible, clic droit pour aligner, copier…', {
        describe: label,
        x: describeChain(then, pageNumberOf),
      });
  return (
    // biome-ignore lint/a11y/useSemanticElements: with the tool in hand it leads nowhere
    <div
      data-key={id}
      role="link"
      tabIndex={0}
      className={classes('new-link', isChosen && 'chosen', locked && 'locked')}
      title={title}
      aria-label={label}
      style={{ ...boxOfRect(transformRect(toLayer, link.rect)), ...linkFrame(style) }}
    >
      {hasHandle && !locked && (
        <span className="corner-handle" data-handle="resize" title={t('Glisser pour redimensionner')} />
      )}
    </div>
  );
});

interface ForeignLinkBoxProps extends Placing {
  read: ReadLink;
  onTake(read: ReadLink): void;
}

/** A link of another program, which a press takes over. */
export const ForeignLinkBox = memo(function ForeignLinkBox(props: ForeignLinkBoxProps) {
  const { read, toLayer, pageNumberOf, onTake } = props;
  const { target, then } = read.link;
  const describe = describeTarget(target, pageNumberOf) + describeChain(then, pageNumberOf);
  return (
    <button
      type="button"
      className="foreign-link"
      title={t('Lien du fichier : {describe} — cliquer pour le modifier (déplacer, changer la cible, l’apparence)', {
        describe,
      })}
      aria-label={t('Modifier le lien du fichier : {describe}', { describe })}
      style={boxOfRect(transformRect(toLayer, read.link.rect))}
      onPointerDown={press => {
        press.stopPropagation();
        if (press.button === 0) onTake(read);
      }}
      // Only a key clicks without a press.
      onClick={click => click.detail === 0 && onTake(read)}
    />
  );
});
