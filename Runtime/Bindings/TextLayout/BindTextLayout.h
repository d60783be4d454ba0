#pragma once
void BindTextLayout(); // gives scripts the TextGenerator
