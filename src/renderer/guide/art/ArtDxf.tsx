/*
 * Shows one floor plan in two manners: thin line work on the left and a coloured, furnished room
 * seen from above on the right, with a row of three labels underneath. The two halves meet near x
 * 128, where the left wall of the coloured room covers the cut ends of the drawn walls. Each half
 * depends on its paint order. In the room the floor and back wall come first, then the furniture,
 * the side walls and last the front wall, which may cover what stands behind it.
 */
import { Drawing } from "./Drawing";

/**
 * The walls are one path stroked twice, 5 wide in light and then 3.2 wide in the sheet's colour,
 * which leaves two lines of 0.9. Both `d` values must stay equal. Butt caps replace the round ones
 * inherited from `Drawing`, which would reach 2.5 into the openings. Short strokes of 5 close the
 * wall ends, and the window lines fill the gaps exactly: from 74 to 102 is `h28`. The door leaf of
 * 16 and its arc fit the gap from 98 to 114. The labels lie 4 apart and run from 46 to 194,
 * centred on 120.
 */
export const ArtDxf = () => (
  <Drawing label="Κάτοψη DXF">
    <rect x="38" y="4" width="164" height="128" rx="5" fill="#1b1e24" stroke="#333a45" />
    <path
      fill="none"
      stroke="#4a5261"
      strokeWidth=".9"
      d="M57 25h12v38H57zM57 38h12M60 44h6v6h-6zM60 53h6v6h-6zM59 76h9v26h-9zM62 76v26M59 89h9"
    />
    <path
      fill="none"
      stroke="#e8eaee"
      strokeWidth="5"
      strokeLinecap="butt"
      strokeLinejoin="miter"
      d="M128 22H102M74 22H54V112H72M104 112H128M54 66H98M114 66H128"
    />
    <path
      fill="none"
      stroke="#1b1e24"
      strokeWidth="3.2"
      strokeLinecap="butt"
      strokeLinejoin="miter"
      d="M128 22H102M74 22H54V112H72M104 112H128M54 66H98M114 66H128"
    />
    <path
      fill="none"
      stroke="#e8eaee"
      strokeWidth=".9"
      strokeLinecap="butt"
      d="M102 19.5v5M74 19.5v5M72 109.5v5M104 109.5v5M98 63.5v5M114 63.5v5"
    />
    <path
      fill="none"
      stroke="#4cc9f0"
      strokeWidth="1.3"
      strokeLinecap="butt"
      d="M74 20.5h28M74 23.5h28M72 110.5h32M72 113.5h32"
    />
    <path fill="none" stroke="#f3c46b" strokeWidth="1.3" d="M98 66v16M98 82a16 16 0 0 0 16-16" />
    <path fill="#b8905f" d="M130 22h54v90h-54z" />
    <path
      fill="none"
      stroke="#14161a"
      strokeOpacity=".16"
      strokeWidth=".7"
      d="M139 22v90M148 22v90M157 22v90M166 22v90M175 22v90"
    />
    <path fill="#14161a" fillOpacity=".28" d="M130 22h54v7h-47v83h-7z" />
    <path fill="#525d70" d="M125.5 16.5h61v8h-61z" />
    <path fill="#dfe4ec" d="M125.5 11.5h61v5h-61z" />
    <path fill="#14161a" fillOpacity=".25" d="M150 36h30v38h-30z" />
    <path fill="#9aa3b2" d="M152 66h25v4h-25z" />
    <path fill="#efece4" d="M152 26h25v40h-25z" />
    <path fill="#5e7cf0" d="M152 41h25v25h-25z" />
    <path fill="#4a63c8" d="M152 66h25v4h-25z" />
    <rect x="154.5" y="28.5" width="9" height="7" rx="2" fill="#fff" />
    <rect x="165.5" y="28.5" width="9" height="7" rx="2" fill="#fff" />
    <path fill="#525d70" d="M125.5 68h5v8h-5z" />
    <path fill="#dfe4ec" d="M125.5 11.5h5v56.5h-5z" />
    <path fill="#525d70" d="M183.5 106.5h5v8h-5z" />
    <path fill="#dfe4ec" d="M183.5 11.5h5v95h-5z" />
    <path fill="#4cc9f0" d="M184.7 36h2.6v32h-2.6z" />
    <path fill="none" stroke="#f3c46b" strokeWidth="1.3" d="M146 92a18 18 0 0 0-15.5-16" />
    <path fill="#525d70" d="M125.5 106.5h5v8h-5z" />
    <path fill="#dfe4ec" d="M125.5 84h5v22.5h-5z" />
    <circle cx="175" cy="93" r="5.5" fill="#3b8f55" />
    <circle cx="173.5" cy="91.5" r="3.2" fill="#5ec27a" />
    <path fill="#525d70" d="M125.5 106.5h63v8h-63z" />
    <path fill="#dfe4ec" d="M125.5 101.5h63v5h-63z" />
    <text x="79" y="48" fill="#e8eaee" fontSize="7" letterSpacing=".2">
      ΚΟΥΖΙΝΑ
    </text>
    <text x="79" y="98" fill="#e8eaee" fontSize="7" letterSpacing=".2">
      ΣΑΛΟΝΙ
    </text>
    <text x="152" y="99" fill="#14161a" fontSize="7" fontWeight="650">
      Υ/Δ
    </text>
    <path fill="none" stroke="#5ec27a" d="M160 120.5h7l-3.5 4.5z" />
    <text x="170" y="126" fill="#5ec27a" fontSize="7">
      ±0.00
    </text>
    <rect
      x="46"
      y="139"
      width="44"
      height="14"
      rx="7"
      fill="#e8eaee"
      fillOpacity=".14"
      stroke="#e8eaee"
      strokeOpacity=".6"
    />
    <text x="68" y="148.6" fill="#e8eaee" fontSize="7" fontWeight="600" textAnchor="middle">
      ΤΟΙΧΟΙ
    </text>
    <rect
      x="94"
      y="139"
      width="58"
      height="14"
      rx="7"
      fill="#f3c46b"
      fillOpacity=".14"
      stroke="#f3c46b"
      strokeOpacity=".6"
    />
    <text x="123" y="148.6" fill="#f3c46b" fontSize="7" fontWeight="600" textAnchor="middle">
      ΚΟΥΦΩΜΑΤΑ
    </text>
    <rect
      x="156"
      y="139"
      width="38"
      height="14"
      rx="7"
      fill="#4cc9f0"
      fillOpacity=".14"
      stroke="#4cc9f0"
      strokeOpacity=".6"
    />
    <text x="175" y="148.6" fill="#4cc9f0" fontSize="7" fontWeight="600" textAnchor="middle">
      ΧΩΡΟΙ
    </text>
  </Drawing>
);
