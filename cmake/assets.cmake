# Packs assets/ into the two packages that `target` carries (src/base/streams/built_in_resources.cpp). The style is also
# left as a file of its own, as an installer would ship it.
function(carry_assets target)
  # Debian's own interpreter comes first: it is the one that sees python3-pil.
  find_program(ASSETS_PYTHON python3 HINTS /usr/bin REQUIRED)
  set(packer ${PROJECT_SOURCE_DIR}/tools/pack_assets)
  set(from ${PROJECT_SOURCE_DIR}/assets)
  set(to ${CMAKE_BINARY_DIR}/assets)
  file(MAKE_DIRECTORY ${to})
  file(GLOB style CONFIGURE_DEPENDS ${from}/style/*.svg ${from}/style/style.xml)
  file(GLOB_RECURSE documents CONFIGURE_DEPENDS ${from}/help/* ${from}/presets/*)
  file(CONFIGURE OUTPUT ${to}/documents.txt CONTENT "${documents}")  # changes when one of them is removed

  add_custom_command(OUTPUT ${to}/Minimalistic.ystyle DEPENDS ${packer} ${style} VERBATIM
    COMMAND ${ASSETS_PYTHON} ${packer} style ${from}/style ${to}/Minimalistic.ystyle)
  add_custom_command(OUTPUT ${to}/images.yrf DEPENDS ${packer} ${from}/images.svg VERBATIM
    COMMAND ${ASSETS_PYTHON} ${packer} images ${from}/images.svg ${to}/images.yrf)
  add_custom_command(OUTPUT ${to}/large_images.yrf DEPENDS ${packer} ${from}/images.svg VERBATIM
    COMMAND ${ASSETS_PYTHON} ${packer} images ${from}/images.svg ${to}/large_images.yrf 4)
  add_custom_command(OUTPUT ${to}/files.yrf VERBATIM
    DEPENDS ${packer} ${to}/Minimalistic.ystyle ${from}/style/schemes.xml ${documents} ${to}/documents.txt
    COMMAND ${ASSETS_PYTHON} ${packer} files ${to}/files.yrf
      YTexturedStyles/Minimalistic.ystyle=${to}/Minimalistic.ystyle
      StyleSettings_Minimalisticpresets.xml=${from}/style/schemes.xml
      Data/DocEffects=${from}/help
      =${from}/presets)

  set_source_files_properties(${PROJECT_SOURCE_DIR}/src/base/streams/built_in_resources.cpp PROPERTIES
    OBJECT_DEPENDS "${to}/images.yrf;${to}/large_images.yrf;${to}/files.yrf"
    COMPILE_DEFINITIONS VELTRIM_ASSETS="${to}")
  target_sources(${target} PRIVATE ${to}/images.yrf ${to}/large_images.yrf ${to}/files.yrf)
endfunction()
