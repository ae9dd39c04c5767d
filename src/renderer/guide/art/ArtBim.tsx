/*
 * Paints a two-storey building in slanted view, with a tick beside it and a caption below. There
 * is no depth in SVG: the shadow, ground slab, walls, roof and openings are right only because
 * they come in that order, back to front. The gradient and the glow come from `Drawing`.
 */
import { Caption, Drawing } from "./Drawing";

/**
 * Neighbouring faces repeat the same corner numbers, so a moved corner must be moved in each face
 * that shares it. At the front edge, x 131.5, the wall runs from y 117.5 up to 81.9 and the roof
 * slab goes on from 81.9 to 78.4. The openings follow the slant of their wall: the door's foot at
 * x 152.4 is y 106.9, just on the wall's lower edge. The thin upright bars stand at half a
 * window's width, as 80 between 69.1 and 91.
 */
export const ArtBim = () => (
  <Drawing label="Μοντέλο BIM">
    <path fill="#14161a" fillOpacity=".45" d="M96.5 57.2L39.5 86.3L129.3 132.1L186.3 103Z" filter="url(#glow)" />
    <path fill="#2c313a" d="M50.4 87.3L131.5 128.7L131.5 123.1L50.4 81.8Z" />
    <path fill="#23272f" d="M131.5 128.7L195.1 96.3L195.1 90.7L131.5 123.1Z" />
    <path fill="#39414f" d="M114 49.4L195.1 90.7L131.5 123.1L50.4 81.8Z" />
    <path fill="#8a93a5" d="M61.4 81.8L131.5 117.5L131.5 81.9L61.4 46.1Z" />
    <path fill="#626c7e" d="M131.5 117.5L184.1 90.7L184.1 55.1L131.5 81.9Z" />
    <path fill="#dfe4ec" d="M114 19.3L184.1 55.1L131.5 81.9L61.4 46.1Z" />
    <path fill="#b4bccb" d="M61.4 64.3L131.5 100.1L131.5 98.1L61.4 62.4Z" />
    <path fill="#8a93a5" d="M131.5 100.1L184.1 73.3L184.1 71.3L131.5 98.1Z" />
    <path fill="#c98a2c" d="M61.4 46.1L131.5 81.9L131.5 78.4L61.4 42.7Z" />
    <path fill="#a8701f" d="M131.5 81.9L184.1 55.1L184.1 51.6L131.5 78.4Z" />
    <path fill="url(#gAccent)" d="M114 15.9L184.1 51.6L131.5 78.4L61.4 42.7Z" />
    <path fill="#14161a" fillOpacity=".14" d="M114 19.8L176.5 51.6L131.5 74.5L69.1 42.7Z" />
    <path fill="#4cc9f0" d="M69.1 63L91 74.1L91 64.9L69.1 53.7Z" />
    <path fill="#4cc9f0" d="M101.9 79.7L123.9 90.9L123.9 81.7L101.9 70.5Z" />
    <path fill="#4cc9f0" d="M69.1 81.4L91 92.6L91 83.4L69.1 72.2Z" />
    <path fill="#4cc9f0" d="M101.9 98.2L123.9 109.3L123.9 100.1L101.9 88.9Z" />
    <path
      fill="none"
      stroke="#8a93a5"
      strokeWidth=".9"
      d="M80 87L80 77.8M80 68.5L80 59.3M112.9 103.7L112.9 94.5M112.9 85.3L112.9 76.1"
    />
    <path fill="#4cc9f0" d="M140.3 90.3L152.4 84.2L152.4 75L140.3 81.1Z" />
    <path fill="#4cc9f0" d="M163.3 78.6L175.4 72.5L175.4 63.2L163.3 69.4Z" />
    <path fill="#14161a" d="M152.4 106.9L163.3 101.3L163.3 87.2L152.4 92.8Z" />
    <circle cx="204" cy="32" r="14" fill="#5ec27a" filter="url(#glow)" />
    <path fill="none" stroke="#14161a" strokeWidth="3" d="m197.5 32.5 4.5 4.5 8.5-9" />
    <Caption>τοίχοι · ανοίγματα · χώροι · πλάκες · στέγη · κλίμακες · δοκοί</Caption>
  </Drawing>
);
