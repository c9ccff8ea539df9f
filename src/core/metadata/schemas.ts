// The properties that PDF/A knows without a description: those of the XMP specification of January 2004 for its first
// part, and of September 2005 for the second and third. By type, since most are texts.

import { NAMESPACES } from './xmpEdits';

export type ValueType = string;
export type Fields = ReadonlyMap<string, ValueType>;

const fields = (types: Readonly<Record<ValueType, string>>): Fields =>
  new Map(
    Object.entries(types).flatMap(([type, names]) => names.split(/\s+/).map((name): [string, string] => [name, type])),
  );

/** By namespace. */
export type Schemas = ReadonlyMap<string, Fields>;

const BOTH: readonly [string, Fields][] = [
  [NAMESPACES.pdfaid, fields({ Integer: 'part', Text: 'amd conformance corr' })],
  [NAMESPACES.pdfaExtension, fields({ 'Bag Schema': 'schemas' })],
  [
    'http://purl.org/dc/elements/1.1/',
    fields({
      Text: 'coverage identifier source',
      MIMEType: 'format',
      'Lang Alt': 'description rights title',
      'Seq Text': 'creator',
      'Seq Date': 'date',
      'Bag Text': 'contributor language publisher relation subject type',
    }),
  ],
  [
    'http://ns.adobe.com/xap/1.0/rights/',
    fields({ Text: 'Certificate WebStatement', Boolean: 'Marked', 'Bag Text': 'Owner', 'Lang Alt': 'UsageTerms' }),
  ],
  [
    'http://ns.adobe.com/xap/1.0/mm/',
    fields({
      Text: 'DocumentID InstanceID Manager ManageTo ManageUI ManagerVariant RenditionClass RenditionParams VersionID LastURL',
      Integer: 'SaveID',
      ResourceRef: 'DerivedFrom ManagedFrom RenditionOf',
      'Seq ResourceEvent': 'History',
      'Seq Version': 'Versions',
    }),
  ],
  ['http://ns.adobe.com/xap/1.0/bj/', fields({ 'Bag Job': 'JobRef' })],
  ['http://ns.adobe.com/pdf/1.3/', fields({ Text: 'Keywords PDFVersion Producer' })],
  [
    'http://ns.adobe.com/tiff/1.0/',
    fields({
      Integer: `ImageWidth ImageLength Compression PhotometricInterpretation Orientation SamplesPerPixel
        PlanarConfiguration YCbCrPositioning ResolutionUnit`,
      'Seq Integer': 'BitsPerSample YCbCrSubSampling TransferFunction',
      Rational: 'XResolution YResolution',
      'Seq Rational': 'WhitePoint PrimaryChromaticities YCbCrCoefficients ReferenceBlackWhite',
      Date: 'DateTime',
      'Lang Alt': 'ImageDescription Copyright',
      Text: 'Make Model Software Artist',
    }),
  ],
  [
    'http://ns.adobe.com/exif/1.0/',
    fields({
      Text: `ExifVersion FlashpixVersion MakerNote RelatedSoundFile SpectralSensitivity ImageUniqueID GPSVersionID
        GPSSatellites GPSStatus GPSSpeedRef GPSTrackRef GPSImgDirectionRef GPSMapDatum GPSDestBearingRef
        GPSDestDistanceRef GPSProcessingMethod GPSAreaInformation`,
      Integer: `ColorSpace PixelXDimension PixelYDimension ExposureProgram MeteringMode LightSource
        FocalPlaneResolutionUnit SensingMethod FileSource SceneType CustomRendered ExposureMode WhiteBalance
        FocalLengthIn35mmFilm SceneCaptureType GainControl Contrast Saturation Sharpness SubjectDistanceRange
        GPSAltitudeRef GPSMeasureMode GPSDifferential`,
      Rational: `CompressedBitsPerPixel ExposureTime FNumber ShutterSpeedValue ApertureValue BrightnessValue
        ExposureBiasValue MaxApertureValue SubjectDistance FocalLength FlashEnergy FocalPlaneXResolution
        FocalPlaneYResolution ExposureIndex DigitalZoomRatio GPSAltitude GPSDOP GPSSpeed GPSTrack GPSImgDirection
        GPSDestBearing GPSDestDistance`,
      Date: 'DateTimeOriginal DateTimeDigitized GPSTimeStamp',
      GPSCoordinate: 'GPSLatitude GPSLongitude GPSDestLatitude GPSDestLongitude',
      'Lang Alt': 'UserComment',
      'Seq Integer': 'ComponentsConfiguration ISOSpeedRatings SubjectArea SubjectLocation',
      'OECF/SFR': 'OECF SpatialFrequencyResponse',
      Flash: 'Flash',
      CFAPattern: 'CFAPattern',
      DeviceSettings: 'DeviceSettingDescription',
    }),
  ],
];

const XMP = {
  Text: 'BaseURL CreatorTool Nickname',
  'Bag Text': 'Advisory Identifier',
  Date: 'CreateDate MetadataDate ModifyDate',
  'Alt Thumbnail': 'Thumbnails',
};
const PAGED = { Dimensions: 'MaxPageSize', Integer: 'NPages' };
const PHOTOSHOP = {
  Text: `AuthorsPosition CaptionWriter Category City Country Credit Headline Instructions Source State
    TransmissionReference`,
  Date: 'DateCreated',
  Integer: 'Urgency',
};
const [XMP_URI, PAGED_URI, PHOTOSHOP_URI] = [
  'http://ns.adobe.com/xap/1.0/',
  'http://ns.adobe.com/xap/1.0/t/pg/',
  'http://ns.adobe.com/photoshop/1.0/',
];

const OF_2004: Schemas = new Map([
  ...BOTH,
  [XMP_URI, fields(XMP)],
  [PAGED_URI, fields(PAGED)],
  [PHOTOSHOP_URI, fields({ ...PHOTOSHOP, Text: `${PHOTOSHOP.Text} SupplementalCategories` })],
]);

const OF_2005: Schemas = new Map([
  ...BOTH,
  [XMP_URI, fields({ ...XMP, Text: `${XMP.Text} Label`, Real: 'Rating' })],
  [PAGED_URI, fields({ ...PAGED, 'Bag Font': 'Fonts', 'Seq Colorant': 'Colorants', 'Seq Text': 'PlateNames' })],
  [PHOTOSHOP_URI, fields({ ...PHOTOSHOP, 'Bag Text': 'SupplementalCategories' })],
  ['http://ns.adobe.com/exif/1.0/aux/', fields({ Text: 'Lens SerialNumber' })],
  [
    'http://ns.adobe.com/camera-raw-settings/1.0/',
    fields({
      Boolean: 'AutoBrightness AutoContrast AutoExposure AutoShadows HasCrop HasSettings',
      Integer: `BlueHue BlueSaturation Brightness ChromaticAberrationB ChromaticAberrationR ColorNoiseReduction Contrast
        CropUnits GreenHue GreenSaturation LuminanceSmoothing RedHue RedSaturation Saturation Shadows ShadowTint
        Sharpness Temperature Tint VignetteAmount VignetteMidpoint`,
      Real: 'CropTop CropLeft CropBottom CropRight CropAngle CropWidth CropHeight Exposure',
      Text: 'CameraProfile RawFileName ToneCurveName Version WhiteBalance',
      'Seq Text': 'ToneCurve',
    }),
  ],
  [
    'http://ns.adobe.com/xmp/1.0/DynamicMedia/',
    fields({
      Text: `videoFrameRate videoPixelDepth videoColorSpace videoAlphaMode videoCompressor videoFieldOrder pullDown
        audioSampleType audioChannelType audioCompressor speakerPlacement tapeName altTapeName scene shotName
        shotLocation logComment absPeakAudioFilePath relativePeakAudioFilePath artist album genre copyright composer
        engineer instrument key stretchMode timeSignature scaleType`,
      Integer: 'audioSampleRate trackNumber',
      Real: 'tempo numberOfBeats',
      Rational: 'videoPixelAspectRatio fileDataRate',
      Boolean: 'videoAlphaUnityIsTransparent loop',
      Date: 'shotDate videoModDate audioModDate metadataModDate releaseDate',
      Dimensions: 'videoFrameSize',
      Colorant: 'videoAlphaPremultipleColor',
      Timecode: 'startTimecode altTimecode',
      Time: 'duration introTime outCue relativeTimestamp',
      ProjectLink: 'projectRef',
      'Seq Marker': 'markers',
      'Bag Media': 'contributedMedia',
      timeScaleStretch: 'timeScaleParams',
      resampleStretch: 'resampleParams',
      beatSpliceStretch: 'beatSpliceParams',
    }),
  ],
]);

export const schemasOf = (part: number) => (part === 1 ? OF_2004 : OF_2005);

export interface Structure {
  namespace: string;
  /** Of one that a packet describes: its own, and in PDF/A-1 those of 2005. */
  prefix?: string;
  fields: Fields;
  /** Without which it says nothing. */
  needs?: readonly string[];
}

const structure = (namespace: string, types: Readonly<Record<ValueType, string>>, needs?: string): Structure => ({
  namespace,
  fields: fields(types),
  ...(needs && { needs: needs.split(' ') }),
});
const of2005 = (prefix: string, ...facts: Parameters<typeof structure>): Structure => ({
  ...structure(...facts),
  prefix,
});
const EXIF = 'http://ns.adobe.com/exif/1.0/';
const MEDIA = 'http://ns.adobe.com/xmp/1.0/DynamicMedia/';
const TYPES = 'http://ns.adobe.com/xap/1.0/sType/';

export const STRUCTURES: ReadonlyMap<ValueType, Structure> = new Map([
  [
    'ResourceRef',
    structure(`${TYPES}ResourceRef#`, {
      Text: `instanceID documentID versionID renditionClass renditionParams manager managerVariant manageTo
        manageUI`,
    }),
  ],
  [
    'ResourceEvent',
    structure(`${TYPES}ResourceEvent#`, { Text: 'action instanceID parameters softwareAgent', Date: 'when' }),
  ],
  [
    'Version',
    structure(`${TYPES}Version#`, { Text: 'comments modifier version', Date: 'modifyDate', ResourceEvent: 'event' }),
  ],
  ['Job', structure(`${TYPES}Job#`, { Text: 'name id url' })],
  ['Dimensions', structure(`${TYPES}Dimensions#`, { Real: 'w h', Text: 'unit' })],
  [
    'Font',
    of2005('stFnt', `${TYPES}Font#`, {
      Text: 'fontName fontFamily fontFace fontType versionString fontFileName',
      Boolean: 'composite',
      'Seq Text': 'childFontFiles',
    }),
  ],
  [
    'Colorant',
    of2005('xmpG', 'http://ns.adobe.com/xap/1.0/g/', {
      Text: 'swatchName mode type',
      Real: 'cyan magenta yellow black L',
      Integer: 'red green blue A B',
    }),
  ],
  ['Thumbnail', structure('http://ns.adobe.com/xap/1.0/g/img/', { Integer: 'height width', Text: 'format image' })],
  ['Flash', structure(EXIF, { Boolean: 'Fired Function RedEyeMode', Integer: 'Return Mode' })],
  ['OECF/SFR', structure(EXIF, { Integer: 'Columns Rows', 'Seq Text': 'Names', 'Seq Rational': 'Values' })],
  ['CFAPattern', structure(EXIF, { Integer: 'Columns Rows', 'Seq Integer': 'Values' })],
  ['DeviceSettings', structure(EXIF, { Integer: 'Columns Rows', 'Seq Text': 'Settings' })],
  ['Time', of2005('xmpDM', MEDIA, { Integer: 'value', Rational: 'scale' })],
  ['Timecode', of2005('xmpDM', MEDIA, { Text: 'timeValue timeFormat' })],
  ['ProjectLink', of2005('xmpDM', MEDIA, { Text: 'type path' })],
  ['Marker', of2005('xmpDM', MEDIA, { Time: 'startTime duration', Text: 'comment name location target type' })],
  [
    'Media',
    of2005('xmpDM', MEDIA, { Text: 'path track webStatement', Time: 'startTime duration', Boolean: 'managed' }),
  ],
  ['timeScaleStretch', of2005('xmpDM', MEDIA, { Text: 'quality', Real: 'frameSize frameOverlappingPercentage' })],
  ['resampleStretch', of2005('xmpDM', MEDIA, { Text: 'quality' })],
  [
    'beatSpliceStretch',
    of2005('xmpDM', MEDIA, { Boolean: 'useFileBeatsMarker', Real: 'riseInDecibel', Time: 'riseInTimeDuration' }),
  ],
  [
    'Schema',
    structure(
      NAMESPACES.pdfaSchema,
      { Text: 'schema namespaceURI prefix', 'Seq Property': 'property', 'Seq ValueType': 'valueType' },
      'namespaceURI prefix',
    ),
  ],
  [
    'Property',
    structure(
      NAMESPACES.pdfaProperty,
      { Text: 'name valueType description', Category: 'category' },
      'name valueType description category',
    ),
  ],
  [
    'ValueType',
    structure(
      NAMESPACES.pdfaType,
      { Text: 'type namespaceURI prefix description', 'Seq Field': 'field' },
      'type namespaceURI prefix description',
    ),
  ],
  ['Field', structure(NAMESPACES.pdfaField, { Text: 'name valueType description' }, 'name valueType description')],
]);

const STRUCTURES_OF_2004 = new Map([...STRUCTURES].filter(([, { prefix }]) => !prefix));

/** Those that need no description. */
export const structuresOf = (part: number) => (part === 1 ? STRUCTURES_OF_2004 : STRUCTURES);
