// The fonts that Qt gets to know. It looks for a missing letter at a cost that grows with the
// square of their number, and menus need few of them. Forms have all: the engine has its own list,
// and hands Qt the file of a font that is typed in (desktop/screen_font.h).
#pragma once

#include <QStringList>
#include <memory>

typedef struct _FcConfig FcConfig;

namespace designer {

// The installed fonts; of more than `most`, the chosen families, those that stand in for them and
// one for each character. Null on failure.
std::shared_ptr<FcConfig> windowFonts(const QStringList& chosen, int most);

// With the desktop's choice. Once the application is there, and before its first text.
void limitWindowFonts();

}  // namespace designer
