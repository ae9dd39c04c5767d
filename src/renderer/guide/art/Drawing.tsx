import type { ReactNode } from "react";

/** The frame and the colours that all drawings of the guide share. Only one is on screen at a time. */
export const Drawing = ({ label, children }: { label: string; children: ReactNode }) => (
  <svg
    viewBox="0 0 240 160"
    width="100%"
    height="100%"
    role="img"
    aria-label={label}
    strokeLinecap="round"
    strokeLinejoin="round"
  >
    <defs>
      <linearGradient id="gAccent" x2="1" y2="1">
        <stop stopColor="#f3c46b" />
        <stop offset="1" stopColor="#e9a23b" />
      </linearGradient>
      <linearGradient id="gSky" x2="0" y2="1">
        <stop stopColor="#4cc9f0" />
        <stop offset="1" stopColor="#1b2a3a" />
      </linearGradient>
      <linearGradient id="gCool" x2="1" y2="1">
        <stop stopColor="#4cc9f0" />
        <stop offset="1" stopColor="#5e7cf0" />
      </linearGradient>
      <linearGradient id="gGreen" x2="1">
        <stop stopColor="#5ec27a" />
        <stop offset="1" stopColor="#3b8f55" />
      </linearGradient>
      <filter id="glow" x="-50%" y="-50%" width="200%" height="200%">
        <feGaussianBlur stdDeviation="3" result="blurred" />
        <feMerge>
          <feMergeNode in="blurred" />
          <feMergeNode in="SourceGraphic" />
        </feMerge>
      </filter>
    </defs>
    {children}
  </svg>
);

/** What the drawing is about, in small letters along its lower edge. */
export const Caption = ({ children, y = 155 }: { children: ReactNode; y?: number }) => (
  <text x="120" y={y} fill="#9aa3b2" fontSize="7" textAnchor="middle">
    {children}
  </text>
);
