/** For those who have drawings only. */
export const CLAUDE_NOTE =
  "Στην περίπτωση που έχετε μόνο σχέδια δύο διαστάσεων, μπορείτε εύκολα μέσω του claude.ai, επιλέγοντας το μοντέλο Opus 5.5 με effort xhigh, να παράξετε το μοντέλο τριών διαστάσεων σε αρχείο GLB.";
