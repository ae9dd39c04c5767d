import { FURNITURE_CHOICES, FURNITURE_NAMES } from "../../../shared/reading/furniture/names";

/** What a drawn object can be, as lists show it. */
export const CHOICES = FURNITURE_CHOICES.map((choice): [string, string] => [choice, FURNITURE_NAMES[choice]]);

/** What a piece can be that is no object of the drawing. */
export const PIECE_CHOICES = CHOICES.filter(([choice]) => choice !== "part" && choice !== "none");
