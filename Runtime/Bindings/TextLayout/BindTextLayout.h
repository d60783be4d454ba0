#pragma once

/// Gives scripts the TextGenerator.
void BindTextLayout();
