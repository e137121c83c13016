const corners = `#version 300 es
in vec2 corner;
out vec2 place;
void main() {
  place = corner;
  gl_Position = vec4(corner, 0, 1);
}`;

// Each pixel looks into its own direction, and takes its colour from there.
const colours = `#version 300 es
precision highp float;
in vec2 place;
out vec4 colour;
uniform sampler2D picture;
uniform vec2 view, reach;
const float PI = 3.14159265358979;
void main() {
  vec3 ray = normalize(vec3(place * reach, 1));
  float height = ray.y * cos(view.y) + ray.z * sin(view.y);
  float depth = ray.z * cos(view.y) - ray.y * sin(view.y);
  float heading = atan(ray.x, depth) + view.x;
  vec2 at = vec2(fract(heading / (2.0 * PI) + 0.5), 0.5 - asin(clamp(height, -1.0, 1.0)) / PI);
  colour = vec4(textureLod(picture, at, 0.0).rgb, 1);
}`;

/** Radians that show along the longer side of the screen: more would stretch the picture at its ends. */
const angleOfView = 1.4;

/** The reach of the view to its sides at a depth of one step. */
export function reachOf(width: number, height: number): [number, number] {
  const side = Math.tan(angleOfView / 2) / Math.max(width, height);
  return [side * width, side * height];
}

/** The picture no larger than the graphics of this phone take it. */
function fitting(picture: HTMLImageElement, most: number): TexImageSource {
  const { naturalWidth, naturalHeight } = picture;
  const scale = most / Math.max(naturalWidth, naturalHeight);
  if (scale >= 1) return picture;
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [Math.floor(naturalWidth * scale), Math.floor(naturalHeight * scale)];
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

/** Prepares a picture of all directions, seen from its middle. Gives what draws it, with angles in radians. */
export function makeSphere(canvas: HTMLCanvasElement, picture: HTMLImageElement): (yaw: number, pitch: number) => void {
  const gl = canvas.getContext('webgl2', { antialias: false });
  if (!gl) throw new Error('This browser draws no scenes.');
  const program = gl.createProgram();
  for (const [kind, source] of [
    [gl.VERTEX_SHADER, corners],
    [gl.FRAGMENT_SHADER, colours],
  ] as const) {
    const shader = gl.createShader(kind);
    if (!shader) throw new Error('The graphics are lost.');
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
  }
  gl.linkProgram(program);
  // biome-ignore lint/correctness/useHookAtTopLevel: it belongs to the graphics, whatever its name.
  gl.useProgram(program);

  // The screen is covered by one triangle that is larger.
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
  const corner = gl.getAttribLocation(program, 'corner');
  gl.enableVertexAttribArray(corner);
  gl.vertexAttribPointer(corner, 2, gl.FLOAT, false, 0, 0);

  gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
  gl.texImage2D(
    gl.TEXTURE_2D,
    0,
    gl.RGBA,
    gl.RGBA,
    gl.UNSIGNED_BYTE,
    fitting(picture, gl.getParameter(gl.MAX_TEXTURE_SIZE)),
  );
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);

  const view = gl.getUniformLocation(program, 'view');
  const reach = gl.getUniformLocation(program, 'reach');
  return (yaw, pitch) => {
    const [width, height] = [canvas.clientWidth, canvas.clientHeight].map(side => Math.round(side * devicePixelRatio));
    if (!width || !height) return;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    gl.viewport(0, 0, width, height);
    gl.uniform2f(view, yaw, pitch);
    gl.uniform2f(reach, ...reachOf(width, height));
    gl.drawArrays(gl.TRIANGLES, 0, 3);
  };
}
