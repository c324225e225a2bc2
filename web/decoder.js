// A worker that decodes pictures for the graphics card: premultiplied colors, followed by the picture's smaller
// versions, each half as wide and half as high. `solid`: no pixel is transparent. A file that is no picture comes back
// without pixels.
const canvas = new OffscreenCanvas(1, 1), brush = canvas.getContext('2d', { willReadFrequently: true });

// Browsers that hide what device this is answer noise, even for an empty canvas. Then the game decodes its pictures
// itself.
const answersNoise = brush.getImageData(0, 0, 1, 1).data.some((value) => value > 8);

function premultiply(rgba) {
  let solid = true;
  for (let i = 0; i < rgba.length; i += 4) {
    const alpha = rgba[i + 3];
    if (alpha === 255) continue;
    solid = false;
    for (let c = i; c < i + 3; ++c) rgba[c] = (rgba[c] * alpha + 127) / 255;
  }
  return solid;
}

// Each pixel is the mean of four.
function halve(from, width, height, to) {
  const right = width > 1 ? 4 : 0, below = height > 1 ? width * 4 : 0;
  let at = 0;
  for (let y = 0; y < Math.max(height >> 1, 1); ++y)
    for (let x = 0, i = y * 2 * width * 4; x < Math.max(width >> 1, 1); ++x, i += 8)
      for (let c = i; c < i + 4; ++c) to[at++] = (from[c] + from[c + right] + from[c + below] + from[c + below + right] + 2) >> 2;
}

function withSmaller(largest, width, height) {
  const levels = [{ from: 0, width, height }];
  let end = width * height * 4;
  while (Math.max(width, height) > 1) {
    width = Math.max(width >> 1, 1), height = Math.max(height >> 1, 1);
    levels.push({ from: end, width, height });
    end += width * height * 4;
  }
  const pixels = new Uint8Array(end);
  pixels.set(largest);
  levels.forEach((level, i) => {
    const above = levels[i - 1];
    if (above) halve(pixels.subarray(above.from, level.from), above.width, above.height, pixels.subarray(level.from));
  });
  return pixels;
}

function handOver(path, picture) {
  if (!picture) return postMessage({ path });
  const { width, height } = picture;
  canvas.width = width, canvas.height = height;  // clears it too
  brush.drawImage(picture, 0, 0);
  picture.close();
  const largest = new Uint8Array(brush.getImageData(0, 0, width, height).data.buffer), solid = premultiply(largest);
  const pixels = withSmaller(largest, width, height);
  postMessage({ path, width, height, solid, pixels }, [pixels.buffer]);
}

// The browser decodes several at a time; they are sent back in the order of the requests.
let before = Promise.resolve();
onmessage = ({ data: { path, bytes } }) => {
  if (answersNoise) return postMessage({ path });
  const read = createImageBitmap(new Blob([bytes]), { colorSpaceConversion: 'none' }).catch(() => null);
  before = before.then(() => read).then((picture) => handOver(path, picture)).catch(() => postMessage({ path }));
};
