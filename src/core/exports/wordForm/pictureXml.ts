import { escapeXml } from '../../../shared/xml';
import { floatingXml, type PlaceOnPage, rectangleXml } from './placeXml';

interface Picture {
  name: string;
  description: string;
  isLocked?: boolean;
}

/** Behind the text. */
export function pictureXml(
  place: PlaceOnPage,
  id: number,
  relation: string,
  { name, description, isLocked }: Picture,
): string {
  const title = escapeXml(name);
  const names = `name="${title}" descr="${escapeXml(description)}" title="${title}"`;
  const picture = floatingXml(
    place,
    id,
    { names, isBehind: true, isLocked },
    {
      format: 'http://schemas.openxmlformats.org/drawingml/2006/picture',
      xml:
        `<pic:pic><pic:nvPicPr><pic:cNvPr id="${id}" name="${title}"/><pic:cNvPicPr/></pic:nvPicPr>` +
        `<pic:blipFill><a:blip r:embed="${relation}"/><a:stretch><a:fillRect/></a:stretch></pic:blipFill>` +
        `<pic:spPr>${rectangleXml(place)}</pic:spPr></pic:pic>`,
    },
  );
  return `<w:r>${picture}</w:r>`;
}
