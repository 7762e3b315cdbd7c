# cmake -DFROM=file -DTO=file -P CopyIfNewer.cmake: copies a file, unless the copy is newer than its source.
if("${FROM}" IS_NEWER_THAN "${TO}")
  cmake_path(GET TO PARENT_PATH folder)
  file(MAKE_DIRECTORY "${folder}")
  file(COPY_FILE "${FROM}" "${TO}")
endif()
