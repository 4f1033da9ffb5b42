#pragma once

#include "modules/translation_memory/TranslationMemory.h"
