/** Where the free converter for very old DWG files is downloaded. */
export const ODA_CONVERTER_PAGE = "www.opendesign.com/guestfiles/oda_file_converter";
