/* Turns a two-colour bitmap file into what a printer takes. The darker of its two colours is black. Calls share
 * nothing, and the caller owns the record and all that it points to. */
#ifndef LOGOS_H
#define LOGOS_H

#include <stdint.h>

#ifdef _WIN32
#define LOGOS_API
#define LOGOS_CALL __stdcall
#else
#define LOGOS_API __attribute__((visibility("default")))
#define LOGOS_CALL
#endif

#ifdef __cplusplus
extern "C" {
#endif

/* Scaling by resolution only ever shrinks a picture: a target resolution of twice that of the source halves it, and so
 * does half the resolution. The picture stays unscaled if a resolution is unknown, or if a side would be shorter than 1
 * or longer than BMP_2BIM_LONGEST_SIDE. */
enum { BMP_2BIM_UNSCALED = 0, BMP_2BIM_BY_RESOLUTION = 1, BMP_2BIM_TO_SIZE = 2 };
enum { BMP_2BIM_LONGEST_SIDE = 32767 };

/* The results of bmp_2bim. Only BMP_2BIM_DONE and BMP_2BIM_NOT_WRITTEN change the record, and only BMP_2BIM_DONE the
 * output file. If the picture cannot be loaded, its new size is impossible, or memory runs out, the user also gets an
 * error box on Windows, and a message on standard error elsewhere. bmp_2bim_banner24 shows such an error for every
 * failure. A null record is refused without an error box. */
enum {
  BMP_2BIM_DONE = 0,
  BMP_2BIM_NOT_TWO_COLOURS = 1,
  BMP_2BIM_NOT_WRITTEN = 2,
  BMP_2BIM_BAD_SCALE_MODE = 3,
  BMP_2BIM_NOT_LOADED = 4,
  BMP_2BIM_NO_MEMORY = 5
};

typedef struct {
  const char* src_path; /* paths end with a NUL and are encoded as fopen() expects; their lengths are ignored */
  int16_t src_path_len;
  const char* out_path;
  int16_t out_path_len;
  const uint8_t* start_block; /* for the banner; a block that is null or begins with a zero byte is left out */
  uint16_t start_len;
  const uint8_t* end_block;
  uint16_t end_len;
  const uint8_t* band2_block;
  uint16_t band2_len;
  const uint8_t* band1_block;
  uint16_t band1_len;
  uint16_t scale_mode;
  uint16_t src_dpi; /* 0: as the file tells */
  uint16_t dst_dpi_x, dst_dpi_y;
  int32_t width, height; /* the size to scale to; bmp_2bim stores the size of its raster here */
  int16_t reverse;       /* not 0: bmp_2bim prints the white pixels instead of the black ones */
} bmp_2bim_params;

/* Writes the bare raster: rows from the top, each filled up to whole bytes with 0, the leftmost pixel in the highest
 * bit, 1 for a pixel to print. */
LOGOS_API int32_t LOGOS_CALL bmp_2bim(bmp_2bim_params* params);

/* Writes bands of 24 rows, column by column: three bytes each, the upper pixel in the lowest bit, 1 for white, 0x1B
 * doubled. The start block stands before the first band, both band blocks between two bands, and the end block after
 * the last. Returns 0 if the file is written, else 1. */
LOGOS_API int32_t LOGOS_CALL bmp_2bim_banner24(bmp_2bim_params* params);

#ifdef __cplusplus
}
#endif

#endif
