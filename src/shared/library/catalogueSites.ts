/*
 * Builds the addresses of the pictures, archives and web pages of two catalogues from an asset's
 * id. The builders take their hosts from one table and percent-encode the id, so that a character
 * such as "/" or "&" in it can't change the path or the query. `thumbOf` and `assetPage` choose
 * the catalogue by the asset's source.
 */
import type { LibrarySource, Resolution } from "./libraryMaterial";

/** Where the two catalogues are found. */
export const CATALOGUE_SITES = {
  ambientcg: "https://ambientcg.com",
  ambientcgMedia: "https://acg-media.struffelproductions.com",
  polyhavenApi: "https://api.polyhaven.com",
  polyhavenImages: "https://cdn.polyhaven.com",
  polyhaven: "https://polyhaven.com",
};

export const THUMBNAIL_SITES: readonly string[] = [CATALOGUE_SITES.ambientcgMedia, CATALOGUE_SITES.polyhavenImages];

const encoded = encodeURIComponent;

export const ambientcgThumb = (id: string, size = 256): string =>
  `${CATALOGUE_SITES.ambientcgMedia}/file/ambientCG-Web/media/thumbnail/${size}-PNG/${encoded(id)}.png`;

export const ambientcgZip = (id: string, resolution: Resolution = "2K"): string =>
  `${CATALOGUE_SITES.ambientcg}/get?file=${encoded(id)}_${resolution}-JPG.zip`;

export const polyhavenThumb = (id: string, size = 256): string =>
  `${CATALOGUE_SITES.polyhavenImages}/asset_img/thumbs/${encoded(id)}.png?width=${size}&height=${size}`;

/**
 * A `size` that is left out is passed on as undefined, so the default of 256 in the chosen builder
 * applies.
 */
export const thumbOf = (source: LibrarySource, id: string, size?: number): string =>
  (source === "ambientcg" ? ambientcgThumb : polyhavenThumb)(id, size);

/** Where people read about an asset. */
export const assetPage = (source: LibrarySource, id: string): string =>
  source === "ambientcg"
    ? `${CATALOGUE_SITES.ambientcg}/view?id=${encoded(id)}`
    : `${CATALOGUE_SITES.polyhaven}/a/${encoded(id)}`;
