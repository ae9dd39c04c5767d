/*
 * Starts one kind of long export and shows its progress: a wheel replaces the sign while that kind
 * runs. The running kind is shared through exports, so every such button is disabled until it
 * ends, whatever its own disabled prop says.
 */
import type { ReactNode } from "react";
import { Wheel } from "../../components/Busy";
import { Button } from "../../components/Button";
import type { Exports, LongExport, Save } from "./useExports";

interface ExportButtonProps {
  exports: Exports;
  kind: LongExport;
  /** Stands before the words, until the export runs. */
  sign: string;
  save: Save;
  tone?: "primary";
  disabled?: boolean;
  className?: string;
  children: ReactNode;
}

export function ExportButton({ exports, kind, sign, save, tone, disabled, className, children }: ExportButtonProps) {
  const isRunning = exports.running === kind;
  return (
    <Button
      tone={tone}
      className={className}
      disabled={exports.running !== null || disabled}
      aria-busy={isRunning}
      onClick={() => exports.run(kind, save)}
    >
      {isRunning ? <Wheel /> : <span>{sign}</span>} {children}
    </Button>
  );
}
