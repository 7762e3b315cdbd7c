/* Somebody else's program, which knows nothing but the header: caller BITMAP RASTER */
#include <stdio.h>

#include "bitmap/logos.h"

int main(int argc, char** argv) {
  bmp_2bim_params params = {0};
  if (argc != 3)
    return 100;
  params.src_path = argv[1];
  params.out_path = argv[2];
  const int result = bmp_2bim(&params);
  printf("%d x %d", (int)params.width, (int)params.height);
  return result;
}
