# What `cmake --install` lays out. The component "programs" alone brings an installation up to date: settings, descriptors and
# data stay, and with the descriptors what was uninstalled or upgraded.
install(TARGETS derozaapp vornupdate taxoffice exchange_server DESTINATION . COMPONENT programs)
install(TARGETS vorn09app DESTINATION vorn09 COMPONENT programs)
# File by file: what is installed as a folder gets the usual rights, though its owner may have closed it, or shared it.
foreach(folder help image)
  file(GLOB files CONFIGURE_DEPENDS installation/${folder}/*)
  install(FILES ${files} DESTINATION ${folder} COMPONENT programs)
endforeach()

# The programs read their descriptors in GBK.
foreach(descriptor vorn09.xml vornkj.xml)
  set(source ${PROJECT_SOURCE_DIR}/installation/ini/${descriptor})
  add_custom_command(OUTPUT ${descriptor} COMMAND iconv -f UTF-8 -t GBK ${source} > ${descriptor} DEPENDS ${source} VERBATIM)
  list(APPEND descriptors ${PROJECT_BINARY_DIR}/${descriptor})
endforeach()
add_custom_target(descriptors ALL DEPENDS ${descriptors})
install(FILES ${descriptors} DESTINATION ini COMPONENT settings)

install(FILES installation/ini/config.ini DESTINATION ini COMPONENT settings)
install(DIRECTORY DESTINATION backup COMPONENT settings)
