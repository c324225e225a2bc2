// Decodes pictures beside the main thread. Gives their pixels, or none when it is no picture.
const canvas = new OffscreenCanvas(1, 1), brush = canvas.getContext('2d', { willReadFrequently: true });
onmessage = async ({ data: { path, bytes } }) => {
  try {
    const picture = await createImageBitmap(new Blob([bytes]), { colorSpaceConversion: 'none' });
    const { width, height } = picture;
    canvas.width = width, canvas.height = height;  // clears it too
    brush.drawImage(picture, 0, 0);
    picture.close();
    const pixels = brush.getImageData(0, 0, width, height).data;
    postMessage({ path, width, height, pixels }, [pixels.buffer]);
  } catch (broken) {
    postMessage({ path });
  }
};
