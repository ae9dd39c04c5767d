/**
 * Gives types to imports of stylesheets, a font and SVG files.
 */
declare module "*.module.css" {
  const classes: Readonly<Record<string, string>>;
  export default classes;
}
declare module "*.css";
declare module "@fontsource-variable/inter";
declare module "*.svg" {
  const address: string;
  export default address;
}
