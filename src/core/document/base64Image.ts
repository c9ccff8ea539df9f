/** An image file in a form that JSON can hold; its size is in pixels. */
export interface Base64Image {
  format: 'png' | 'jpg';
  base64: string;
  width: number;
  height: number;
}
