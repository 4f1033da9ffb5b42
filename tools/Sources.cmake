# Sets a variable to what must be compiled for a folder (GLOB), or for it and the folders inside (GLOB_RECURSE), so that
# nobody has a list to keep.
#
# Reading headers is most of the compiler's work, so sources of one folder are compiled in bundles, those of tests with
# the folders inside (TOGETHER). File-local names must therefore differ there. A file's name chooses its bundle, so that
# a new file leaves the other bundles alone.
# CMake's own bundles hold absolute paths, which would keep checkouts from sharing the compiler cache.
set(SEMBRA_FILES_IN_BUNDLE 20)

function(sembra_sources result glob root)
	file(${glob} files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${root}/*.cpp)
	if(NOT SEMBRA_BUNDLES)
		list(TRANSFORM files PREPEND ${CMAKE_SOURCE_DIR}/ OUTPUT_VARIABLE sources)
		set(${result} ${sources} PARENT_SCOPE)
		return()
	endif()
	if("TOGETHER" IN_LIST ARGN)
		file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${root})
		sembra_bundles(sources ${folder} ${files})
		set(${result} ${sources} PARENT_SCOPE)
		return()
	endif()
	list(TRANSFORM files REPLACE "/[^/]*$" "" OUTPUT_VARIABLE folders)
	list(REMOVE_DUPLICATES folders)
	set(sources)
	foreach(folder ${folders})
		set(members ${files})
		list(FILTER members INCLUDE REGEX "^${folder}/[^/]*$")
		sembra_bundles(bundles ${folder} ${members})
		list(APPEND sources ${bundles})
	endforeach()
	set(${result} ${sources} PARENT_SCOPE)
endfunction()

function(sembra_bundles result folder)
	list(LENGTH ARGN count)
	math(EXPR count "(${count} + ${SEMBRA_FILES_IN_BUNDLE} - 1) / ${SEMBRA_FILES_IN_BUNDLE}")
	set(numbers)
	foreach(file ${ARGN})
		string(MD5 hash ${file})
		string(SUBSTRING ${hash} 0 6 hash)
		math(EXPR number "0x${hash} % ${count}")
		string(APPEND text_${number} "#include \"${file}\"\n")
		list(APPEND numbers ${number})
	endforeach()
	list(REMOVE_DUPLICATES numbers)
	set(bundles)
	foreach(number ${numbers})
		set(bundle ${CMAKE_BINARY_DIR}/bundles/${folder}/${number}.cpp)
		file(CONFIGURE OUTPUT ${bundle} CONTENT "${text_${number}}") # rewritten only when it changes
		list(APPEND bundles ${bundle})
	endforeach()
	set(${result} ${bundles} PARENT_SCOPE)
endfunction()

if(SEMBRA_BUNDLES AND CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
	add_compile_options(-Wno-subobject-linkage) # takes a bundled source for a header
endif()
