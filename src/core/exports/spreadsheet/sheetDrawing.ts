import { toEmu } from '../../officePackages/officeUnits';
import { NAMESPACES, XML_HEADER } from '../../officePackages/officeXml';
import { SHEET_DRAWING } from './namespaces';

/** A picture whose upper left corner lies in a cell. Sizes are points, and cells count from 0. */
export interface AnchoredImage {
  row: number;
  column: number;
  file: Uint8Array;
  width: number;
  height: number;
}

/** The relationships of a drawing are the pictures in their order. */
export const drawingXml = (images: readonly AnchoredImage[]) =>
  `${XML_HEADER}<xdr:wsDr xmlns:xdr="${SHEET_DRAWING}" xmlns:a="${NAMESPACES.drawing}" xmlns:r="${NAMESPACES.relationships}">${images
    .map(
      ({ row, column, width, height }, index) =>
        `<xdr:oneCellAnchor><xdr:from><xdr:col>${column}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from>` +
        `<xdr:ext cx="${toEmu(width)}" cy="${toEmu(height)}"/>` +
        `<xdr:pic><xdr:nvPicPr><xdr:cNvPr id="${index + 2}" name="Image ${index + 1}"/><xdr:cNvPicPr><a:picLocks noChangeAspect="1"/></xdr:cNvPicPr></xdr:nvPicPr>` +
        `<xdr:blipFill><a:blip r:embed="rId${index + 1}"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill>` +
        '<xdr:spPr><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr></xdr:pic><xdr:clientData/></xdr:oneCellAnchor>',
    )
    .join('')}</xdr:wsDr>`;
